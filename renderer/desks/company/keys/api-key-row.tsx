import type { KeyCheckResult } from '../../../../common/settings/key-check-result.ts'
import { ApiKeyInput } from '../../../api-keys/api-key-input.tsx'
import { Button } from '../../../kit/button.tsx'
import { useDesktop } from '../../../kit/service/desktop-context.ts'
import { openLink } from '../../../kit/service/open-link.ts'
import type { ApiKeyGuide } from './api-key-guides.ts'
import styles from './api-key-row.module.css'
import { useDeskKey } from './use-desk-key.ts'

const good = '#7BD88A'
const quota = '#F2B24B'
const bad = '#FF8C8C'

function keyRowStatusColor({ ok, status }: KeyCheckResult): string {
  if (ok) return good
  return status === 'quota' ? quota : bad
}

/** One service, and the key that the user has for it. */
export function ApiKeyRow({ guide }: { readonly guide: ApiKeyGuide }) {
  const desktop = useDesktop()
  const key = useDeskKey(guide.id)
  const { warning, result, problem } = key
  return (
    <section className={styles.card} aria-label={guide.name}>
      <div className={styles.line}>
        <h3 className={styles.name}>{guide.name}</h3>
        {guide.usedBy && <span className={styles.usedBy}>{guide.usedBy}</span>}
        {guide.free && (
          <span className={styles.free} title="발급도 사용도 무료예요 — 하루 기본 할당량 안에서 씁니다.">
            무료
          </span>
        )}
        {key.isSaved &&
          (key.savedIsLegacy ? (
            <span className={styles.outdated}>새 키 필요</span>
          ) : (
            <span className={styles.saved}>등록됨 ✓</span>
          ))}
      </div>
      <p className={styles.desc}>{guide.desc}</p>
      <div className={styles.controls}>
        <div className={styles.field}>
          <ApiKeyInput
            value={key.typed}
            onChange={key.edit}
            onEnter={() => void key.save()}
            placeholder={guide.placeholder}
            label={`${guide.name} 키`}
            height={36}
          />
        </div>
        <Button look="panel" onClick={() => void key.save()} disabled={!key.changed}>
          저장
        </Button>
        {key.canCheck && (
          <Button
            look="bannerQuiet"
            onClick={() => void key.check()}
            disabled={key.checking || key.typed.trim() === '' || warning !== null}
          >
            {key.checking ? '확인 중…' : '확인'}
          </Button>
        )}
        {key.isSaved && (
          <Button look="bannerQuiet" onClick={() => void key.clear()}>
            지우기
          </Button>
        )}
        <Button look={warning === null ? 'bannerQuiet' : 'panel'} onClick={() => openLink(desktop, guide.issueUrl)}>
          {`${guide.issueLabel} 발급 ↗`}
        </Button>
        <span className={styles.flash} role="status">
          {key.flash}
        </span>
      </div>
      {problem !== null && (
        <p className={styles.problem} role="alert">
          {`✗ ${problem}`}
        </p>
      )}
      {warning !== null ? (
        <p className={styles.problem}>{`✗ ${warning}`}</p>
      ) : (
        result && (
          <p className={styles.result} style={{ color: keyRowStatusColor(result) }} role="status">
            {`${result.ok ? '✓' : '✗'} ${result.message}`}
          </p>
        )
      )}
    </section>
  )
}
