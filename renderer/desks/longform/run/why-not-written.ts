import { taskErrorText } from '../../../kit/task-errors.ts'

/** What a writer says that ended by itself without a script, as the user reads it. */
export function whyNotWritten(summary: string): string {
  const [, code = summary] = /^실패\((\w+)\)$/.exec(summary) ?? []
  return code === 'error_max_turns' ? '정해진 횟수 안에 마치지 못했어요 — 다시 맡겨 주세요.' : taskErrorText(code).text
}
