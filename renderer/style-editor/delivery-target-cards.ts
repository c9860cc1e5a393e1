import type { EditorKind } from '../../common/projects/longform-state.ts'

interface TargetCard {
  readonly id: EditorKind
  readonly label: string
  readonly lead: string
  readonly points: readonly string[]
}

interface Delivery {
  /** The cut comes dressed, beside the reference it was made after. */
  readonly whole: boolean
  /** How subtitles come to Premiere. */
  readonly subtitles?: string
}

/** What the user gets in each editor, for the card with which it is chosen. */
export function deliveryTargetCards({
  whole,
  subtitles = '자막은 하나씩 고칠 수 있게 들어가요',
}: Delivery): readonly TargetCard[] {
  return [
    {
      id: 'capcut',
      label: '캡컷',
      lead: '캡컷은 초안 폴더로 만들어 드려요 — 캡컷에서 열어 이어서 편집하시면 돼요.',
      points: [
        '캡컷(PC 판)이 이 PC에 미리 설치돼 있어야 해요',
        '끝나면 캡컷 프로젝트 목록 맨 위에 올라와요',
        whole ? '탭 4개 — 편집본 · 템플릿 · 레퍼런스 · 원본 팔레트' : '탭 3개 — 시안 · 템플릿 · 원본 팔레트',
        '제작 중엔 캡컷을 꺼 두면 목록에 바로 보여요',
      ],
    },
    {
      id: 'premiere',
      label: '프리미어',
      lead: '프리미어는 프로젝트 파일(.prproj)로 바로 만들어 드려요 — 플러그인은 필요 없어요.',
      points: [
        '프리미어 프로가 이 PC에 미리 설치돼 있어야 해요',
        '끝나면 프리미어 프로에서 바로 열려요',
        whole ? '시퀀스 4개 — 편집본 · 템플릿 · 레퍼런스 · 원본 팔레트' : '시퀀스 3개 — 시안 · 템플릿 · 원본 팔레트',
        subtitles,
      ],
    },
  ]
}
