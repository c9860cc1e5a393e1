import type { Choice } from '../../kit/dialogs/choice-dialog.tsx'
import type { DeskContext } from './desk-context.ts'

export const closeChoice: Choice = { key: 'close', label: '닫기' }

/** A message that only needs to be read. */
export function tell({ choose }: Pick<DeskContext, 'choose'>, title: string, body: string): void {
  void choose({ title, body, choices: [closeChoice] })
}

/** What the user can do about work that is in the way: "watch", "stop" where it can be stopped, or "close". */
export function runningWorkChoices(canStop: boolean): readonly Choice[] {
  return [
    { key: 'watch', label: '진행 보기', primary: true },
    ...(canStop ? [{ key: 'stop', label: '멈추기' }] : []),
    closeChoice,
  ]
}
