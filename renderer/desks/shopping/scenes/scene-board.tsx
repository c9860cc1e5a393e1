import { useState } from 'react'
import { pickKinds, type SceneArticle, type SceneUnit } from '../../../../common/issue/issue-records.ts'
import { patchStore } from '../../../../common/store.ts'
import { Button } from '../../../kit/button.tsx'
import { TextField } from '../../../kit/fields/text-field.tsx'
import { useUnfinishedText } from '../../../kit/saving/unfinished-texts.ts'
import { useStore } from '../../../kit/use-store.ts'
import { WebLink } from '../../../kit/web-link.tsx'
import { useOfficeRoom } from '../../../office/shell/office-room.ts'
import { oneLine } from '../../../retelling/rules/reference-script.ts'
import type { ShortDesk } from '../../../retelling/short-desk.ts'
import type { ShortKind } from '../../../retelling/short-kind.ts'
import { FoundScenes } from './found-scenes.tsx'
import styles from './scene-board.module.css'
import { SceneCard } from './scene-card.tsx'
import { pickWords } from './scene-words.ts'
import { findSceneCandidates, pickOwnSceneFile, redoSceneUnit } from './scene-work.ts'
import { useCanChange } from './use-can-change.ts'

interface SceneBoardProps {
  readonly kind: ShortKind
}

interface ScenePartProps {
  readonly desk: ShortDesk
}

/** What the short shows, scene by scene. Each can be given another picture. */
export function SceneBoard({ kind }: SceneBoardProps) {
  const { desk } = kind
  const scenes = useStore(desk.board, (board) => board.scenes) ?? []
  const script = useStore(desk.board, (board) => board.script)
  const chosen = useStore(desk.side, ({ scene }) => scene)
  const changing = useStore(desk.side, ({ changingScene }) => changingScene)
  const lines = script?.lines ?? []
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: Escape ends what a button in it began
    <section
      className={styles.board}
      onKeyDown={({ key }) => {
        if (key === 'Escape') patchStore(desk.side, { scene: null })
      }}
    >
      <Head desk={desk} scenes={scenes} />
      <div className={styles.tools}>
        <SceneActions kind={kind} scene={scenes.find(({ index }) => index === chosen) ?? null} />
        <SceneSearch desk={desk} />
      </div>
      <FoundScenes kind={kind} />
      <ul className={styles.scenes}>
        {scenes.map((scene) => (
          <SceneCard
            key={scene.index}
            scene={scene}
            text={scene.lines.map((line) => lines[line - 1]?.text ?? '').join(' ')}
            chosen={scene.index === chosen}
            changing={scene.index === changing}
            onChoose={() => patchStore(desk.side, { scene: scene.index === chosen ? null : scene.index })}
          />
        ))}
      </ul>
    </section>
  )
}

function Head({ desk, scenes }: ScenePartProps & { readonly scenes: readonly SceneUnit[] }) {
  const { sceneLook, sceneArticles } = useStore(desk.board)
  const [showsArticles, setShowsArticles] = useState(false)
  const empty = scenes.filter(({ pick }) => !pick).length
  const counts = pickKinds.map((kind) => [kind, scenes.filter(({ pick }) => pick?.kind === kind).length] as const)
  return (
    <>
      <header className={styles.head}>
        <h2 {...(sceneLook && { title: `레퍼런스 결 — ${sceneLook}` })}>{`장면 ${scenes.length}개`}</h2>
        {counts.map(
          ([kind, count]) =>
            count > 0 && (
              <span key={kind} className={styles.badge} style={{ color: pickWords[kind].color }}>
                {`${pickWords[kind].label} ${count}`}
              </span>
            ),
        )}
        {empty > 0 && <span className={styles.badge}>{`빈 장면 ${empty}`}</span>}
        {sceneArticles.length > 0 && (
          <Button
            look="tiny"
            title="장면 정하기가 읽은 실제 기사 — 기사 장면은 이 기사의 사진·출처를 써요"
            onClick={() => setShowsArticles(!showsArticles)}
          >
            {showsArticles ? '기사 접기 ▲' : `찾은 기사 ${sceneArticles.length}건 ▼`}
          </Button>
        )}
      </header>
      {showsArticles && (
        <ul className={styles.articles}>
          {sceneArticles.map((article) => (
            <li key={article.id}>
              <WebLink address={article.url}>{articleLine(article)}</WebLink>
            </li>
          ))}
        </ul>
      )}
    </>
  )
}

const articleLine = ({ id, site, published, title }: SceneArticle) =>
  `${[id, site, published].filter(Boolean).join(' · ')} — ${title} ↗`

function SceneActions({ kind, scene }: SceneBoardProps & { readonly scene: SceneUnit | null }) {
  const { context } = useOfficeRoom()
  const { desk } = kind
  const canChange = useCanChange(desk)
  if (!scene) {
    return (
      <p className={styles.hint}>
        장면을 눌러 고르면 바꿀 수 있어요 — 다른 후보 · AI 그림 · 내 파일 · 검색어로 찾아 넣기
      </p>
    )
  }
  const { index, alts } = scene
  return (
    <div className={styles.actions}>
      <b>{`${index + 1}번 장면`}</b>
      <Button
        look="tiny"
        title="확인을 통과한 다음 후보를 받아요(다시 찾지 않아요)"
        disabled={!canChange || alts <= 0}
        onClick={() => void redoSceneUnit(context, kind, index, 'next')}
      >
        {alts > 0 ? `다른 후보 (${alts})` : '다른 후보 없음'}
      </Button>
      <Button
        look="tiny"
        title="레퍼런스 결을 따라 AI 가 그려요"
        disabled={!canChange}
        onClick={() => void redoSceneUnit(context, kind, index, 'ai')}
      >
        AI 로 그리기
      </Button>
      <Button look="tiny" disabled={!canChange} onClick={() => void pickOwnSceneFile(context, desk, index)}>
        내 파일로
      </Button>
      <Button look="tiny" onClick={() => patchStore(desk.side, { scene: null })}>
        풀기(Esc)
      </Button>
    </div>
  )
}

function SceneSearch({ desk }: ScenePartProps) {
  const { context } = useOfficeRoom()
  // The next short has words of its own.
  const piece = useStore(desk.board, ({ workDir }) => workDir ?? desk.member)
  const { text, type, taken } = useUnfinishedText(piece, 'search scenes')
  const isSearching = useStore(desk.side, ({ searchingScenes }) => searchingScenes)
  const isClosed = !useCanChange(desk) || isSearching
  const search = async () => {
    if (await findSceneCandidates(context, desk, text)) taken(text)
  }
  return (
    <div
      className={styles.search}
      title="적은 말로만 유튜브 영상·사진을 다시 찾아 후보로 띄워요(받지는 않아요 — 넣을 때 받아요)."
    >
      <TextField
        value={text}
        onChange={type}
        onEnter={() => void search()}
        label="검색어로 영상·사진 더 찾기"
        placeholder="검색어로 영상·사진 더 찾기"
        disabled={isClosed}
      />
      <Button look="tiny" disabled={isClosed || oneLine(text) === ''} onClick={() => void search()}>
        {isSearching ? '찾는 중…' : '찾기'}
      </Button>
    </div>
  )
}
