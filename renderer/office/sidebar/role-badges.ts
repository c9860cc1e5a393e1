import type { AccountRole } from '../../../common/account/account-session.ts'

/** What the company lets an account do beyond making videos. */
export interface RoleBadge {
  readonly key: string
  readonly label: string
  /** A role without an emoji shows the first letter of its name. */
  readonly icon: string
  readonly isEmoji: boolean
  /** On the owner's card, and on the account page. */
  readonly color: string
  readonly pageColor: string
  readonly description: string
}

const builtinBadges: Readonly<Record<string, RoleBadge>> = {
  admin: {
    key: 'admin',
    label: '관리자',
    icon: '👑',
    isEmoji: true,
    color: '#C6F82A',
    pageColor: '#C6F82A',
    description: '회사 계정 관리자예요. 직원 관리, 회사 공용 데이터 관리 같은 운영 기능을 쓸 수 있어요.',
  },
  instructor: {
    key: 'instructor',
    label: '강사',
    icon: '🪄',
    isEmoji: true,
    color: '#38BDF8',
    pageColor: '#5AC8FA',
    description:
      '「TLW클래스」 강사예요. 추천 채널을 회사 공용 목록(Dovane 스카우터)에 담아 수강생에게 보여줄 수 있어요.',
  },
}

/** The account's roles; where the account service names none, its badge words, as far as they are known. */
export function roleBadges(roles: readonly AccountRole[] | null, badges: readonly string[]): readonly RoleBadge[] {
  const builtin = (key: string) => (Object.hasOwn(builtinBadges, key) ? builtinBadges[key] : undefined)
  if (!roles) return badges.flatMap((key) => builtin(key) ?? [])
  return roles.map((role) => builtin(role.key) ?? companyBadge(role))
}

function companyBadge({ key, name, color }: AccountRole): RoleBadge {
  const [initial = '?'] = name
  return {
    key,
    label: name,
    icon: initial.toUpperCase(),
    isEmoji: false,
    color,
    pageColor: color,
    description: `회사가 이 계정에 준 「${name}」 역할이에요. 이 역할로 쓸 수 있는 기능은 회사 관리자가 정해요.`,
  }
}
