/*
 * Gathers the account operations in one object and hands each to the part that does the work: the
 * account client for the session, the staff calls for hiring and firing, the lesson catalogue and
 * the profile update. Operations with arguments receive the call itself first; the image picker
 * takes from it the window that it passes to its dialog.
 */
import type { ProfileUpdate, ServerLlmFlags } from '../../common/account/account-session.ts'
import type { Account } from '../app-core/core.ts'
import type { Call } from '../operations.ts'
import type { Platform } from '../platform/platform.ts'
import type { AccountClient } from './account-client.ts'
import type { Lessons } from './lessons.ts'
import { updateProfile } from './profile-update.ts'
import { callStaffRpc } from './staff-calls.ts'

export interface AccountOperationParts {
  readonly account: AccountClient
  readonly lessons: Pick<Lessons, 'lessonCatalog'>
  readonly platform: Pick<Platform, 'dialogs' | 'images'>
}

export function accountOperations({ account, lessons, platform }: AccountOperationParts) {
  return {
    /** At start-up the page waits here for the first word of the account service. */
    accountSession: () => account.settledSession(),
    accountSignIn: () => account.signIn(),
    accountSignOut: () => account.signOut(),
    accountSwitchRefusal: () => account.switchRefusal(),

    staffBootstrap: () => callStaffRpc(account, 'staff_bootstrap', {}),
    staffHire: (_call: Call, agentId: string) => callStaffRpc(account, 'team_hire', { p_agent_id: checked(agentId) }),
    staffFire: (_call: Call, agentId: string) => callStaffRpc(account, 'team_fire', { p_agent_id: checked(agentId) }),
    eduCurriculum: () => lessons.lessonCatalog(),

    profileUpdate: (_call: Call, change: ProfileUpdate) => updateProfile(change, account, platform.images),
    profilePickImage: async ({ window }: Call): Promise<string | null> => {
      // Only the first path counts. An empty list leaves it undefined, which goes back as null.
      const [path] = await platform.dialogs.open(
        {
          title: '프로필 이미지 선택 (PNG/JPEG/WebP, 8MB 이하)',
          pick: 'file',
          filters: [{ name: '이미지', extensions: ['png', 'jpg', 'jpeg', 'webp'] }],
        },
        window,
      )
      return path || null
    },
    getServerLlm: () => serverLlmState(account),
  }
}

/** Without a word of the account service every AI task is carried out there. */
function serverLlmState(account: Pick<Account, 'session'>): ServerLlmFlags {
  const { status, server_llm } = account.session()
  // Flags count only while the session is valid. An unvalidated session may still carry them from
  // an earlier answer, but gets the default.
  return (status === 'valid' && server_llm) || { enabled: true, disabled_tasks: [] }
}

function checked(agentId: unknown): string {
  // The declared string type doesn't hold at run time, so the value is tested here. An id of 64
  // characters passes, one of 65 fails before any request is made.
  if (typeof agentId !== 'string' || agentId.length > 64) throw new Error('bad agent id')
  return agentId
}
