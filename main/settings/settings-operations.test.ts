import { describe, expect, it } from 'vitest'
import type { SavedKeyKind } from '../../common/settings/saved-keys.ts'
import { callForTests as call } from '../app-core/core-for-tests.ts'
import { createKeyCheck } from './key-check.ts'
import { substituteSavedKeys } from './saved-key-fields.ts'
import { settingsOperations } from './settings-operations.ts'

const legacyKey = `AI${'za'}Sy-old-form`

function operationsOver(stored: Map<string, string | null>) {
  return settingsOperations({
    settings: {
      readSavedKey: (kind) => stored.get(kind) ?? null,
      isSavedKeyLocked: () => false,
      writeSavedKey: (kind: SavedKeyKind, key) => void stored.set(kind, key),
      readLongformProfile: (id) => ({ id }),
      writeLongformProfile: () => {},
      takeNews: () => null,
    },
    keyCheck: createKeyCheck({ request: async () => new Response('{}') }),
    redactor: { registerSecret: () => {} },
    showToast: () => {},
  })
}

describe('key operations', () => {
  it('take keys in and give handles out', () => {
    const stored = new Map<string, string | null>()
    const operations = operationsOver(stored)
    expect(operations.getGeminiApiKey(call)).toBeNull()
    operations.setGeminiApiKey(call, ' abc ')
    expect(operations.getGeminiApiKey(call)).toBe('tlw-saved-key:gemini')
    operations.setTtsApiKey(call, 'fishaudio', 'a\u200bbc\u00a0')
    expect(operations.getTtsApiKey(call, 'fishaudio')).toBe('tlw-saved-key:tts-fishaudio')
    operations.setLongformGeminiKey(call, legacyKey)
    expect(operations.isLongformGeminiKeyLegacy(call)).toBe(true)
    operations.setLongformGeminiKey(call, '  ')
    expect(Object.fromEntries(stored)).toEqual({ gemini: 'abc', 'tts-fishaudio': 'abc', 'longform-gemini': null })
    expect(() => operations.getTtsApiKey(call, 'other')).toThrow('unknown tts provider: other')
    expect(operations.getLongformProfile(call, 'teodin')).toEqual({ id: 'marlo' })
  })
})

describe('handles in arguments', () => {
  const lookup = (kind: string) => (kind === 'gemini' ? 'stored' : null)

  it.each<[string, readonly unknown[], readonly unknown[]]>([
    ['setGeminiApiKey', ['tlw-saved-key:gemini'], ['stored']],
    ['setTtsApiKey', ['tlw-saved-key:gemini', 'tlw-saved-key:tts-google'], ['tlw-saved-key:gemini', '']],
    ['verifyApiKey', ['youtube', 'tlw-saved-key:gemini'], ['youtube', 'stored']],
    [
      'modeCRemakeExport',
      [{ gemini_api_key: 'tlw-saved-key:gemini', tts_api_key: 'typed', title: 'tlw-saved-key:gemini' }],
      [{ gemini_api_key: 'stored', tts_api_key: 'typed', title: 'tlw-saved-key:gemini' }],
    ],
    ['ttsPreview', [{ api_key: 'tlw-saved-key:tts-other' }], [{ api_key: 'tlw-saved-key:tts-other' }]],
    ['ttsPreview', [['tlw-saved-key:gemini'], null], [['tlw-saved-key:gemini'], null]],
    ['projectsList', ['tlw-saved-key:gemini'], ['tlw-saved-key:gemini']],
    ['constructor', ['tlw-saved-key:gemini'], ['tlw-saved-key:gemini']],
  ])('%s of %j runs with %j', (operation, args, expected) => {
    const before = structuredClone(args)
    expect(substituteSavedKeys(operation, args, lookup)).toEqual(expected)
    expect(args).toEqual(before)
  })
})

describe('the check of a key', () => {
  const answering = (status: number, error: unknown = {}) =>
    createKeyCheck({ request: async () => new Response(JSON.stringify({ error }), { status }) })

  it.each<[string, number, unknown, string, string, boolean]>([
    ['gemini', 200, {}, 'valid', '사용 가능한 키예요.', false],
    ['gemini', 429, {}, 'quota', '키는 유효하지만 할당량을 초과했어요.', false],
    ['gemini', 403, { details: [{}, { reason: 'SERVICE_DISABLED' }] }, 'forbidden', 'Generative Language API가', true],
    ['gemini', 403, { details: [{ reason: 'API_KEY_INVALID' }] }, 'invalid', '예전 형식(AIza…)', true],
    ['gemini', 401, { details: [{ reason: 'ACCESS_TOKEN_TYPE_UNSUPPORTED' }] }, 'invalid', '끝까지 정확히', true],
    ['gemini', 500, {}, 'invalid', '확인 실패 (HTTP 500)', false],
    ['youtube', 403, { errors: [{ reason: 'quotaExceeded' }] }, 'quota', '할당량', false],
    ['youtube', 403, { status: 'PERMISSION_DENIED' }, 'forbidden', 'YouTube Data API v3가', true],
    ['youtube', 400, { details: [{ reason: 'API_KEY_INVALID' }] }, 'invalid', '유효하지 않은 키예요.', true],
    ['anthropic', 200, {}, 'invalid', '지원하지 않는 키 종류예요.', false],
  ])('for %s with HTTP %i %j says %s', async (kind, status, error, expected, message, definite) => {
    const check = answering(status, error)
    expect(await check.checkApiKey(kind, legacyKey)).toMatchObject({
      ok: expected === 'valid',
      status: expected,
      message: expect.stringContaining(message),
    })
    if (kind === 'gemini') expect((await check.quickKeyCheck(legacyKey)) !== null).toBe(definite)
  })

  it('takes no page of a hotel’s network for the service’s yes', async () => {
    const check = createKeyCheck({ request: async () => new Response('<html>Welcome</html>') })
    expect(await check.checkApiKey('youtube', 'a')).toMatchObject({ status: 'network_error' })
    expect(await check.quickKeyCheck('a')).toBeNull()
  })

  it('asks with the key in full, and not at all without one', async () => {
    const asked: string[] = []
    const check = createKeyCheck({
      request: async (address) => {
        asked.push(String(address))
        throw new DOMException('too slow', 'TimeoutError')
      },
    })
    expect(await check.checkApiKey('gemini', '  ')).toMatchObject({ status: 'empty' })
    expect(asked).toEqual([])
    expect(await check.checkApiKey('youtube', ' a&b ')).toMatchObject({ status: 'network_error' })
    expect(asked).toEqual(['https://www.googleapis.com/youtube/v3/i18nLanguages?part=snippet&key=a%26b'])
    expect(await check.quickKeyCheck('a')).toBeNull()
    expect(await check.quickKeyCheck('')).toBe('먼저 키를 입력해 주세요.')
  })
})
