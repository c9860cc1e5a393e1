/*
 * Builds the fixed list of tools that the server sends, unchanged, in answer to tools/list. Small
 * helpers make JSON Schema fragments, and the list puts them together with Korean descriptions
 * that tell the agent when to call each tool and what to ask the user first. Nothing here runs a
 * tool or checks a call: the arguments go from the server to its `call` option without being
 * compared with these schemas.
 */
import type { AgentToolName } from '../../../common/assistant/app-tools.ts'
import { guidelineEditLimits } from '../../../common/assistant/guideline-edits.ts'
import type { JsonRecord } from '../../../common/json-fields.ts'

/** What the agent reads about the application's tools: when it may use each, and what it has to give. */
export interface ToolSchema {
  readonly name: AgentToolName
  readonly description: string
  readonly inputSchema: JsonRecord
}

const text = (description: string) => ({ type: 'string', description })
/**
 * An enum is a text field with its allowed words added: choice(['a', 'b'], 'd') gives { type:
 * 'string', description: 'd', enum: ['a', 'b'] }.
 */
const choice = (words: readonly string[], description: string) => ({ ...text(description), enum: words })
/**
 * Spreading `false` adds nothing, so `required` appears only when a field is named there;
 * schema({}) is an object that takes no fields at all.
 */
const schema = (properties: JsonRecord, required: readonly string[] = []) => ({
  type: 'object',
  properties,
  ...(required.length > 0 && { required }),
  additionalProperties: false,
})

/**
 * make_video and save_production_settings share these fields, so an edit here changes both.
 * Neither tool requires them, because an empty field leaves the preset's value in force.
 */
const makeVideoFields = {
  channelName: text('채널명 — 영상 우상단 로고·설명글에 들어간다'),
  personaName: text('화자 이름 — 나레이션에서 자신을 소개하는 이름(보통 채널명과 같다)'),
  contactEmail: text('연락처 — 설명글 출처란의 원작자 연락용 이메일'),
  editor: choice(['capcut', 'premiere'], '내보내기 — capcut = 캡컷 초안, premiere = 프리미어 프로젝트'),
}

/**
 * One replacement in edit_guideline's `changes`. Both texts are required, and `old` has to be long
 * enough to occur only once.
 */
const change = schema(
  {
    old: text('CLAUDE.md 에서 그대로 베낀 바꿀 대목(한 곳에만 있는 글)'),
    new: text('바꾼 뒤의 글'),
  },
  ['old', 'new'],
)

/**
 * The names must stay in the order of agentToolNames, since the server's test compares the two
 * lists in order.
 */
export const appToolSchemas: readonly ToolSchema[] = [
  {
    name: 'production_settings',
    description:
      '이 대화의 제작 프리셋을 읽는다. 대화를 열 때 고른 프리셋이며, 나중에 화면에서 다른 프리셋을 골라도 바뀌지 않는다. 프리셋 이름, 채널명, 화자 이름, 연락처, 내보내기(캡컷 또는 프리미어), 프리셋의 기억(대화에서 고친 지침서 대목의 수와 최근 것), 녹음실 목소리를 알려 준다. 영상을 만들기 전에 읽어 대표님께 보여 드리고 이대로 만들지 묻는다. 대표님이 프리셋이 무엇을 기억하는지 물을 때도 읽는다.',
    inputSchema: schema({}),
  },
  {
    name: 'make_video',
    description:
      '대화 폴더의 대본 네 파일로 영상을 만든다. 원본 영상을 받고, 녹음실 목소리로 녹음하고, 조립해서 캡컷 초안이나 프리미어 프로젝트로 내보낸다. 몇 분이 걸리고 목소리에는 돈이 든다. 대표님이 만들라고 말한 뒤에만 부른다. 비운 칸은 이 대화의 프리셋 값을 쓰고, 채운 칸은 이번 한 번에만 쓰이며 프리셋을 바꾸지 않는다.',
    inputSchema: schema(makeVideoFields),
  },
  {
    name: 'save_production_settings',
    description:
      '제작 설정을 저장한다. overwrite 는 이 대화의 프리셋에 덮어쓰고, new 는 새 프리셋을 더한다. 새 프리셋은 바로 선택되고 대화도 그 프리셋으로 이어진다. 대표님이 그렇게 저장하라고 말했을 때만 부른다. 비운 칸은 프리셋의 값을 그대로 둔다.',
    inputSchema: schema(
      {
        mode: choice(['overwrite', 'new'], 'overwrite = 이 대화의 제작 프리셋에 덮어쓰기, new = 새 프리셋으로'),
        name: text('프리셋 이름 — 앱 화면 왼쪽 「제작 프리셋」 칸에 보이는 이름'),
        ...makeVideoFields,
      },
      ['mode'],
    ),
  },
  {
    name: 'edit_guideline',
    description:
      '대본 디테일의 수정을 제작 프리셋에 저장한다. 작업 폴더의 CLAUDE.md(지침서) 대목을 고친 기록으로 남아, 이 프리셋으로 여는 다음 대화부터 고친 지침서로 시작한다. 먼저 대표님께 "지금 프리셋에 저장할까요, 다른 이름으로 저장할까요?" 라고 물은 뒤에만 부른다. 지금 프리셋이면 mode overwrite, 다른 이름이면 mode new 와 name 을 준다. new 는 이 대화의 프리셋을 본뜬 새 프리셋을 만들어 선택하고, 대화도 그 프리셋으로 이어진다. 끝에 덧붙이지 말고, 대표님 말씀과 닿거나 부딪치는 대목을 모두 한 번에 changes 에 넣는다. old 는 CLAUDE.md 에서 띄어쓰기와 줄바꿈까지 그대로, 한 곳에만 있을 만큼 길게 베낀다. new 는 바꾼 뒤의 글이다. 지침서에 없는 내용이면 가장 가까운 대목을 old 로 하고, new 에 그 대목과 새 줄을 함께 쓴다. 작업 순서, 세계관(엔진), 레퍼토리 카드, 자막 받기 명령은 고칠 수 없다. 찾지 못한 대목이 있으면 아무것도 저장하지 않고 까닭이 돌아온다. 그러면 고쳐서 다시 부른다.',
    inputSchema: schema(
      {
        mode: choice(
          ['overwrite', 'new'],
          'overwrite = 이 대화의 제작 프리셋에 저장, new = 다른 이름의 새 프리셋으로 저장',
        ),
        name: text('mode new 일 때 새 프리셋 이름 — 대표님이 말한 이름'),
        why: text('대표님이 한 말 그대로(짧게) — 화면의 기억 목록에 「왜」로 남는다'),
        changes: { type: 'array', minItems: 1, maxItems: guidelineEditLimits.changes, items: change },
      },
      ['mode', 'why', 'changes'],
    ),
  },
]
