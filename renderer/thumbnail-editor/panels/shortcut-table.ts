/** Names that begin with "~" are gestures of the mouse. */
export interface ShortcutRow {
  /**
   * It is also the React key of its row in the dialog, so two rows of one section must not share
   * this text.
   */
  readonly does: string
  /** Alternatives, each a list of keys pressed together. */
  readonly keys: readonly (readonly string[])[]
  /**
   * Without a note, the dialog puts "+" between keys of one list and "또는" between alternatives.
   * With 'arrows' the "+" is left out, because the four arrow keys share a list without being
   * pressed together. With 'slash' the alternatives are parted by "/", for a row that names two
   * actions in the order of their keys.
   */
  readonly note?: 'arrows' | 'slash'
}

export interface ShortcutSection {
  /**
   * The dialog uses it as the React key of the section, so it has to differ from the other titles.
   */
  readonly title: string
  readonly rows: readonly ShortcutRow[]
}

/**
 * The match ignores case and may lie anywhere in the string: "MacIntel" gives ⌘, "Win32" gives
 * Ctrl, and so would "darwin".
 */
export const platformModifier = (platform: string): '⌘' | 'Ctrl' => (/mac/i.test(platform) ? '⌘' : 'Ctrl')

/**
 * The rows are plain text and bind no key, so a shortcut that changes elsewhere has to be changed
 * here by hand.
 */
export function thumbShortcutTable(mod: string): readonly ShortcutSection[] {
  return [
    {
      title: '고르기 · 옮기기',
      rows: [
        { does: '고르기', keys: [['~클릭']] },
        { does: '옮기기', keys: [['~끌기']] },
        { does: '1px 씩 옮기기', keys: [['←', '↑', '↓', '→']], note: 'arrows' },
        { does: '10px 씩 옮기기', keys: [['Shift', '방향키']] },
        { does: '가로·세로로만 옮기기', keys: [['Shift', '~끌기']] },
        { does: '고르기 풀기', keys: [['Esc']] },
      ],
    },
    {
      title: '크기 · 기울기',
      rows: [
        { does: '크기', keys: [['~모서리 ○ 끌기']] },
        { does: '기울기', keys: [['~↻ 끌기']] },
        { does: '15° 씩 기울이기', keys: [['Shift', '~↻ 끌기']] },
        { does: '선에 안 붙이기', keys: [['Alt', '~끌기']] },
      ],
    },
    {
      title: '사진',
      rows: [
        { does: '자르기', keys: [['~두 번 클릭'], ['Enter']] },
        { does: '외곽 흐림', keys: [['F']] },
        { does: '네 변 같이 흐리기', keys: [['Shift', '~끌기']] },
        { does: '자르기·흐림 적용 / 취소', keys: [['Enter'], ['Esc']], note: 'slash' },
        { does: '사진·로고·추가 문구 빼기', keys: [['Delete']] },
        { does: '캡처한 그림을 장면으로', keys: [[mod, 'V']] },
      ],
    },
    {
      title: '레이어 순서',
      rows: [
        {
          does: '한 칸 앞으로 / 뒤로',
          keys: [
            [mod, ']'],
            [mod, '['],
          ],
          note: 'slash',
        },
        { does: '맨 앞으로', keys: [[mod, 'Shift', ']']] },
        { does: '맨 뒤로', keys: [[mod, 'Shift', '[']] },
        { does: '순서 바꾸기', keys: [['~레이어 줄 끌기']] },
        { does: '겹친 것 고르기 · 순서', keys: [['~우클릭']] },
      ],
    },
    {
      title: '글자 · 되돌리기',
      rows: [
        { does: '문구 고치기', keys: [['~두 번 클릭']] },
        { does: '되돌리기', keys: [[mod, 'Z']] },
        { does: '다시 하기', keys: [[mod, 'Shift', 'Z']] },
        { does: '이 창 열기', keys: [['?']] },
      ],
    },
  ]
}
