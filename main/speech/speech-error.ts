/*
 * Runs a studio call and turns whatever it throws into a record that a screen can act on. Details
 * that the runner sent with the error come first, then its known error codes, then the wording of
 * the message, and last the kind "unknown". Message and details are masked before either is put
 * into the record.
 */
import { messageOf } from '../../common/error-message.ts'
import { parseJson, recordOf, textOrNull } from '../../common/json-fields.ts'
import type { SpeechAnswer, TtsStudioError } from '../../common/speech/narration.ts'
import type { Logger } from '../app-core/core.ts'
import { cancelledErrorCode, loginRequiredCode, RunnerError, runnerErrorCode } from '../runner/runner-errors.ts'

/** The studio goes on after a failure, so its calls answer with a record in place of failing. */
export async function ttsStudioCall<Result extends object>(
  provider: string,
  parts: { readonly log: Logger; readonly maskSecrets: (text: string) => string },
  work: () => Promise<Result>,
): Promise<SpeechAnswer<Result>> {
  try {
    // The await has to stand inside the try: a bare promise would reject past the catch.
    return { ok: true, ...(await work()) }
  } catch (error) {
    parts.log.warn('ipc', `tts studio call failed [${provider}]`, { error: messageOf(error) })
    return { ok: false, error: toTtsStudioError(error, provider, parts.maskSecrets) }
  }
}

/** Speech services like to quote a key that they refuse, in the message and in what they say beside it. */
export function toTtsStudioError(
  error: unknown,
  provider: string,
  maskSecrets: (text: string) => string,
): TtsStudioError {
  const message = maskSecrets(messageOf(error))
  const data = error instanceof RunnerError ? error.data : null
  // Masking the serialized data reaches keys at any depth, such as one inside a detail list.
  // Missing data is written as null, which leaves no kind to find.
  const told = recordOf(parseJson(maskSecrets(JSON.stringify(data ?? null))))
  if (typeof told.kind === 'string') {
    const { kind, status, code, detail, help_url, unit_index, line } = told
    return {
      kind,
      status,
      detail,
      unit_index,
      line,
      provider: textOrNull(told.provider) ?? provider,
      message: textOrNull(told.message) ?? message,
      retryable: Boolean(told.retryable),
      batch_fatal: Boolean(told.batch_fatal),
      ...((typeof code === 'string' || typeof code === 'number') && { code: String(code) }),
      ...(typeof help_url === 'string' && { help_url }),
    }
  }
  const code = runnerErrorCode(error)
  const plain = {
    provider,
    message,
    retryable: false,
    batch_fatal: false,
    ...(code !== undefined && { code: String(code) }),
  }
  // The codes are compared before the wording, so a cancelled call whose message mentions a
  // timeout is still told as cancelled, not as retryable.
  if (code === cancelledErrorCode) return { ...plain, kind: 'cancelled', message: '녹음을 중단했어요.' }
  if (code === loginRequiredCode) return { ...plain, kind: 'login_required', batch_fatal: true }
  // A timeout is known by its text alone, in either case: "tts.remote_voices timed out after 30 s"
  // matches.
  if (/timed out|timeout/i.test(message)) {
    return {
      kind: 'timeout',
      provider,
      message: `러너 응답이 시간 안에 오지 않았어요 — 다시 시도해주세요. (${message})`,
      retryable: true,
      batch_fatal: false,
    }
  }
  return { ...plain, kind: 'unknown' }
}
