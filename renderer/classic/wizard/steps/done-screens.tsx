import { parentFolder } from '../../../../common/path-parts.ts'
import type { FinishedCuts } from '../../../../common/production/cut-analysis.ts'
import type { RemakeAnalysis, VariantDrafts } from '../../../../common/production/remake-variants.ts'
import { patchStore } from '../../../../common/store.ts'
import { classNames } from '../../../kit/class-names.ts'
import { Button } from '../../../kit/classic/button.tsx'
import { Card, PageTitle, Paragraph } from '../../../kit/classic/surface.tsx'
import { lightTheme } from '../../../kit/classic/theme.ts'
import { copyText } from '../../../kit/clipboard.ts'
import { Icon, iconPaths } from '../../../kit/icon.tsx'
import { showToast } from '../../../kit/notices/toast.tsx'
import { useDesktop } from '../../../kit/service/desktop-context.ts'
import { failureSentence } from '../../../kit/texts/task-errors.ts'
import { showWork } from '../engine/wizard-context.ts'
import { openFolder } from '../open-folder.ts'
import { useWizardRoom } from '../wizard-room.ts'
import { formatMinSec } from './min-sec.ts'
import styles from './wizard-steps.module.css'

/** What the wizard has written for CapCut. */
export function WizardDoneScreen({ result, mode }: { readonly result: FinishedCuts; readonly mode: 'A' | 'B' }) {
  const colour = mode === 'A' ? lightTheme.refColor : lightTheme.curateColor
  return (
    <section className={styles.page}>
      <DoneHead title="완성됐어요!">CapCut 프로젝트로 저장됐어요. 바로 열거나 폴더에서 확인할 수 있어요.</DoneHead>
      {projectsOf(result).map((project) => (
        <DoneProjectCard key={project.title} {...project} colour={colour} />
      ))}
      <p className={styles.tip}>
        💡 결과가 만족스럽지 않다면 CapCut에서 컷의 시작·끝 지점을 자유롭게 드래그해서 다듬을 수 있어요.
      </p>
    </section>
  )
}

interface DoneProject {
  readonly title: string
  readonly draftPath: string
  readonly zipPath: string | null
  readonly cuts: number
  readonly breakdown: string
}

function projectsOf({ execution, cuts_from_match, cuts_from_fill, shorts }: FinishedCuts): readonly DoneProject[] {
  if (execution && cuts_from_match !== null) {
    const { draft_path, zip_path, cut_count } = execution
    const breakdown = `매칭 ${cuts_from_match}컷 + AI 보충 ${cuts_from_fill ?? 0}컷`
    return [{ title: 'CapCut 프로젝트', draftPath: draft_path, zipPath: zip_path, cuts: cut_count, breakdown }]
  }
  return shorts.map((short, index) => ({
    title: `#${index + 1}. ${short.title}`,
    draftPath: short.execution.draft_path,
    zipPath: short.execution.zip_path,
    cuts: short.cut_count,
    breakdown: `자동 큐레이션 · 신뢰도 ${Math.round(short.confidence * 100)}%`,
  }))
}

function DoneProjectCard({
  title,
  draftPath,
  zipPath,
  cuts,
  breakdown,
  colour,
}: DoneProject & { readonly colour: string }) {
  const desktop = useDesktop()
  return (
    <Card padding={16} style={{ display: 'flex', alignItems: 'center', gap: 16 }}>
      <span className={styles.tile}>9:16</span>
      <div className={styles.project}>
        <b>{title}</b>
        <code title={draftPath}>{draftPath}</code>
        <p>
          {`${cuts}컷 · `}
          <span style={{ color: colour }}>{breakdown}</span>
          {' · .zip 으로 저장됨 — 압축을 풀어 CapCut으로 가져가세요'}
        </p>
        <div className={styles.buttons}>
          <Button kind="ghost" size="sm" icon={iconPaths.copy} onClick={() => void copyText(draftPath)}>
            경로 복사
          </Button>
          <Button
            kind="secondary"
            size="sm"
            icon={iconPaths.folder}
            onClick={() => void openFolder(desktop, parentFolder(zipPath ?? draftPath))}
          >
            폴더 열기
          </Button>
        </div>
      </div>
    </Card>
  )
}

interface RemakeDraftsDoneProps {
  readonly analysis: RemakeAnalysis
  readonly drafts: VariantDrafts['drafts']
}

export function RemakeDraftsDone({ analysis, drafts }: RemakeDraftsDoneProps) {
  const desktop = useDesktop()
  const { wizard } = useWizardRoom()
  const openCapcut = async () => {
    const launch = await desktop.launchCapcut()
    if (launch.ok) return
    const reason = launch.error ? failureSentence(launch.error) : '알 수 없는 오류'
    showToast({ kind: 'error', text: `CapCut 실행 실패: ${reason}` })
  }
  return (
    <section className={styles.page}>
      <DoneHead title="리메이크 완성!">
        {`${drafts.length}개의 CapCut 프로젝트가 만들어졌어요. 폴더 또는 CapCut 에서 바로 열어보세요.`}
      </DoneHead>
      <div className={classNames(styles.buttons, styles.middle)}>
        <Button kind="accent" onClick={() => void openCapcut()}>
          CapCut 열기
        </Button>
        <Button
          kind="ghost"
          onClick={() => {
            showWork(wizard, { kind: 'modeCAnalyzed', analysis })
            patchStore(wizard.store, { step: 3 })
          }}
        >
          다른 변형도 내보내기
        </Button>
      </div>
      {drafts.map(({ variant_index, draft_path }) => {
        const variant = analysis.variants[variant_index]
        const seconds = variant?.cuts.reduce((sum, { duration_sec }) => sum + duration_sec, 0) ?? 0
        return (
          <Card key={draft_path} padding={16} style={{ display: 'flex', alignItems: 'center', gap: 16 }}>
            <span className={styles.number}>{variant_index + 1}</span>
            <div className={styles.project}>
              <b>{variant?.title ?? `변형 ${variant_index + 1}`}</b>
              {variant?.concept && <p>{variant.concept}</p>}
              <p>{`${variant?.cut_count ?? 0}컷 · 총 ${formatMinSec(seconds)}`}</p>
              <code title={draft_path}>{draft_path}</code>
            </div>
            <div className={styles.column}>
              <Button kind="ghost" size="sm" onClick={() => void openFolder(desktop, draft_path)}>
                폴더 열기
              </Button>
              <Button kind="ghost" size="sm" icon={iconPaths.copy} onClick={() => void copyText(draft_path)}>
                경로 복사
              </Button>
            </div>
          </Card>
        )
      })}
      <p className={styles.tip}>
        💡 CapCut 이 자동으로 drafts 폴더를 스캔합니다. 보이지 않으면 &quot;폴더 열기&quot; 로 직접 확인하세요.
      </p>
    </section>
  )
}

function DoneHead({ title, children }: { readonly title: string; readonly children: string }) {
  return (
    <header className={styles.centred}>
      <span className={styles.doneMark}>
        <Icon path={iconPaths.check} size={36} strokeWidth={2.4} />
      </span>
      <PageTitle>{title}</PageTitle>
      <Paragraph>{children}</Paragraph>
    </header>
  )
}
