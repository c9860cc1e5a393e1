/*
 * Draws a card for each export target and lets the user start, repeat or force the export. The
 * cards keep no state of their own: each is drawn from its phase in the wizard record, and a press
 * leads through one shared start function to exportRemake. Before that call the frame editor must
 * have finished reading its skin, because the export is given the wizard and not the editor. Each
 * card tests the phases in turn and returns early, so its last part deals with a finished result
 * alone.
 */
import type { ReactNode } from 'react'
import { parentFolder } from '../../../../common/path-parts.ts'
import { GreenButton } from '../../../kit/classic/green-button.tsx'
import { showToast } from '../../../kit/notices/toast.tsx'
import { Spinner } from '../../../kit/progress.tsx'
import { useDesktop } from '../../../kit/service/desktop-context.ts'
import { openCapcutOrFolder } from '../../../production/export/open-capcut.ts'
import { exportRemake } from '../engine/remake-run.ts'
import type { ExportPhase, ExportPhases } from '../engine/wizard-record.ts'
import { ErrorNote } from '../error-note.tsx'
import { openFolder } from '../open-folder.ts'
import { useWizardRecord, useWizardRoom } from '../wizard-room.ts'
import styles from './decorate-export-step.module.css'
import type { FrameEditor } from './frame-editor.ts'

/** Three ways into an editor. Each goes its own way, also at the same time. */
export function ExportCards({ editor }: { readonly editor: FrameEditor }) {
  const { wizard } = useWizardRoom()
  const { capcut, install, premiere } = useWizardRecord((record) => record.exports)
  // Makes the click handler for one target. Only the install card asks for force, and only for its
  // ‘그래도 추가’ button; the other buttons leave it false.
  const start =
    (target: keyof ExportPhases, force = false) =>
    async () => {
      // A skin that was just chosen belongs to what is exported.
      await editor.skins.reading
      // By now a skin that could be read has gone from the editor to the wizard by way of
      // onLayoutChange. A failed read doesn't reject the awaited promise, so the export still
      // starts, without that skin.
      await exportRemake(wizard, target, force)
    }
  return (
    <div className={styles.cards}>
      <FolderCard phase={capcut} start={start('capcut')} />
      <InstallCard phase={install} start={start('install')} startAnyway={start('install', true)} />
      <PremiereCard phase={premiere} start={start('premiere')} />
    </div>
  )
}

type Start = () => Promise<void>

/**
 * The target ties a card to its own kind of phase, so that `phase.result` has the fields of that
 * export and of no other.
 */
interface CardProps<Target extends keyof ExportPhases> {
  readonly phase: ExportPhases[Target]
  readonly start: Start
}

function FolderCard({ phase, start }: CardProps<'capcut'>) {
  if (phase.phase === 'exporting') {
    return <Working title="CapCut으로 내보내는 중…" note="영상 받고 트랙 정리 중이에요. 곧 끝나요." />
  }
  // Whatever is neither running nor done gets the start button. A failure comes this way too, and
  // StartCard adds its sentence below the button.
  if (phase.phase !== 'done') {
    return (
      <StartCard phase={phase}>
        <GreenButton kind="accent" onClick={() => void start()}>
          CapCut으로 내보내기
        </GreenButton>
      </StartCard>
    )
  }
  // Both returns above have narrowed the phase to 'done'; only from here on is there a result to
  // read.
  const { draft_path } = phase.result
  return (
    <article className={styles.card}>
      <p className={styles.good}>
        ✓ CapCut 프로젝트 폴더를 만들었어요 — 이 폴더를 CapCut 드래프트 폴더에 넣거나 다른 편집자에게 전달하세요.
      </p>
      <code title={draft_path}>{draft_path}</code>
      <div className={styles.buttons}>
        <OpenFolder path={draft_path} />
        <GreenButton kind="ghost" onClick={() => void start()}>
          다시 내보내기
        </GreenButton>
      </div>
    </article>
  )
}

function InstallCard({ phase, start, startAnyway }: CardProps<'install'> & { readonly startAnyway: Start }) {
  // The hook stands before the early returns because React needs the same hooks in the same order
  // at each render, whatever the phase.
  const { launchCapcut, shellOpenPath } = useDesktop()
  if (phase.phase === 'exporting') {
    return <Working title="CapCut에 추가하는 중…" note="영상 받고 CapCut에 넣는 중이에요." />
  }
  // This has to be asked before the test for 'done' below, which would otherwise catch it and show
  // the plain start button without the warning. The first button checks again; the second goes on
  // although CapCut runs.
  if (phase.phase === 'capcut_running') {
    return (
      <article className={styles.card}>
        <p className={styles.warning}>CapCut이 실행 중이에요</p>
        <p>
          켜져 있으면 새 프로젝트가 목록에 안 보이거나, CapCut을 끌 때 등록이 풀릴 수 있어요. CapCut을 닫고 다시 시도해
          주세요.
        </p>
        <div className={styles.buttons}>
          <GreenButton kind="accent" onClick={() => void start()}>
            CapCut 닫고 다시 시도
          </GreenButton>
          <GreenButton kind="ghost" onClick={() => void startAnyway()}>
            그래도 추가
          </GreenButton>
        </div>
      </article>
    )
  }
  if (phase.phase !== 'done') {
    return (
      <StartCard phase={phase}>
        <GreenButton kind="secondary" onClick={() => void start()}>
          CapCut에 바로 추가
        </GreenButton>
      </StartCard>
    )
  }
  // Done means that the run came to an end, not that the project is in CapCut: `installed` decides
  // that. If it is false, the card points to the folder export and shows the zip path if there is
  // one.
  const { installed, installed_path, draft_path, zip_path } = phase.result
  if (!installed) {
    return (
      <article className={styles.card}>
        <p className={styles.warning}>CapCut을 찾지 못했어요. 위 ‘CapCut으로 내보내기’(폴더)를 사용해 주세요.</p>
        {zip_path && <code title={zip_path}>{zip_path}</code>}
        <div className={styles.buttons}>
          <GreenButton kind="ghost" onClick={() => void start()}>
            다시 시도
          </GreenButton>
        </div>
      </article>
    )
  }
  // The installed copy is preferred; the draft's own path steps in when `installed_path` is null.
  const open = () => openCapcutOrFolder(installed_path ?? draft_path, { launchCapcut, shellOpenPath, showToast })
  return (
    <article className={styles.card}>
      <p className={styles.good}>✓ CapCut에 추가됐어요 — CapCut을 열면 바로 보여요. (켜져 있으면 껐다 켜세요)</p>
      <div className={styles.buttons}>
        <GreenButton kind="accent" onClick={() => void open()}>
          CapCut 열기
        </GreenButton>
        <GreenButton kind="ghost" onClick={() => void start()}>
          다시 추가
        </GreenButton>
      </div>
    </article>
  )
}

/**
 * A project that was made but could not be opened still counts as done. Only the sentence on top
 * differs; the path, the folder button and the retry are there in both cases.
 */
function PremiereCard({ phase, start }: CardProps<'premiere'>) {
  if (phase.phase === 'exporting') {
    return (
      <Working title="Premiere 프로젝트를 만드는 중…" note="타임라인을 조립해 .prproj 프로젝트를 만드는 중이에요." />
    )
  }
  if (phase.phase !== 'done') {
    return (
      <StartCard phase={phase}>
        <GreenButton kind="secondary" onClick={() => void start()}>
          Premiere로 내보내기
        </GreenButton>
      </StartCard>
    )
  }
  const { result } = phase
  return (
    <article className={styles.card}>
      {result.native_status === 'opened' ? (
        <p className={styles.good}>✓ Premiere 프로젝트를 만들고 열었어요.</p>
      ) : (
        <>
          <p className={styles.warning}>Premiere 자동 열기에 실패했어요 — 프로젝트 파일은 만들어 뒀어요.</p>
          {result.native_error && <p className={styles.warning}>{result.native_error}</p>}
        </>
      )}
      <code title={result.project_path}>{result.project_path}</code>
      <div className={styles.buttons}>
        <OpenFolder path={result.project_path} />
        <GreenButton kind="ghost" onClick={() => void start()}>
          다시 시도
        </GreenButton>
      </div>
    </article>
  )
}

function Working({ title, note }: { readonly title: string; readonly note: string }) {
  // The record has one progress for all exports, so two cards that work at the same time show the
  // same detail. Without a detail, or with an empty one, each card falls back to its own note.
  const progress = useWizardRecord((record) => record.progress)
  return (
    <article className={styles.card} aria-live="polite">
      <p className={styles.working}>
        <Spinner small />
        {title}
      </p>
      <p>{(typeof progress?.detail === 'string' && progress.detail) || note}</p>
    </article>
  )
}

/**
 * The result is `unknown` because nothing here reads it; that lets the phases of all three cards
 * in.
 */
function StartCard({ phase, children }: { readonly phase: ExportPhase<unknown>; readonly children: ReactNode }) {
  return (
    <article className={styles.card}>
      <div className={styles.buttons}>{children}</div>
      {phase.phase === 'error' && <ErrorNote>{phase.error}</ErrorNote>}
    </article>
  )
}

/** The folder in which the result lies. */
function OpenFolder({ path }: { readonly path: string }) {
  // The path is that of the result itself, a draft folder or a project file, so the parent is
  // worked out here and callers pass the path as they have it.
  const desktop = useDesktop()
  return (
    <GreenButton kind="secondary" onClick={() => void openFolder(desktop, parentFolder(path))}>
      폴더 열기
    </GreenButton>
  )
}
