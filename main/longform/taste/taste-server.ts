import { isRecord, listOf, textOrNull, textsOf } from '../../../common/json-fields.ts'
import { numberOrNull } from '../../../common/json-shape.ts'
import type { AccountService } from '../../account/account-service.ts'
import { documentCaller } from '../../account/document-calls.ts'
import type { ServerTasteDoc, TasteMemoryDoc } from './taste-document.ts'

export type TastePut =
  | { readonly ok: true; readonly updatedAt: string }
  /** Somebody else was faster: the document as it is there now. */
  | { readonly ok: false; readonly current: ServerTasteDoc | null }

/** The account's copy of the notes. Every call fails when no sound answer comes in time. */
export interface TasteServer {
  get(): Promise<ServerTasteDoc | null>
  put(doc: TasteMemoryDoc, base: string | null): Promise<TastePut>
}

const tasteRpcTimeoutMs = 8_000

export function tasteMemoryServer(service: Pick<AccountService, 'rpc'>, credential: string): TasteServer {
  const call = documentCaller(service, credential, { topic: 'chatpd-memory', timeoutMs: tasteRpcTimeoutMs })
  return {
    get: async () => {
      const { ok, doc } = await call('chatpd_memory_get', {})
      if (ok !== true) throw new Error('chatpd-memory get: 응답이 올바르지 않다')
      return readDocument(doc)
    },
    put: async ({ rules, skills, activeSkills, targetMinutes }, base) => {
      const p_doc = {
        rules,
        skills: skills.map(({ name, body }) => ({ name, body })),
        active_skills: activeSkills,
        target_minutes: targetMinutes,
        base_updated_at: base,
      }
      const { ok, updated_at, reason, doc } = await call('chatpd_memory_put', { p_doc })
      if (ok === true && typeof updated_at === 'string') return { ok: true, updatedAt: updated_at }
      if (ok === false && reason === 'stale') return { ok: false, current: readDocument(doc) }
      throw new Error('chatpd-memory put: 응답이 올바르지 않다')
    },
  }
}

function readDocument(value: unknown): ServerTasteDoc | null {
  if (value === null || value === undefined) return null
  const doc = isRecord(value) ? value : {}
  const { rules, skills, active_skills, target_minutes, updated_at } = doc
  const areTexts = (list: unknown) => Array.isArray(list) && textsOf(list).length === list.length
  const read = listOf(skills).flatMap((skill) => {
    const [name, body] = isRecord(skill) ? [textOrNull(skill.name), textOrNull(skill.body)] : [null, null]
    return name === null || body === null ? [] : [{ name, body }]
  })
  const minutes = numberOrNull(target_minutes)
  const isSound =
    areTexts(rules) &&
    areTexts(active_skills) &&
    Array.isArray(skills) &&
    read.length === skills.length &&
    (target_minutes === undefined || target_minutes === null || minutes !== null) &&
    typeof updated_at === 'string' &&
    !Number.isNaN(Date.parse(updated_at))
  if (!isSound) throw new Error('chatpd-memory: 서버 판 모양이 올바르지 않다')
  return {
    rules: textsOf(rules),
    skills: read,
    activeSkills: textsOf(active_skills),
    targetMinutes: minutes,
    updatedAt: updated_at,
  }
}
