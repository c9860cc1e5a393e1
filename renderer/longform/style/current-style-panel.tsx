import { editorLabel, type LongformProfile } from '../../../common/longform/longform-profile.ts'
import { pathBaseName } from '../../../common/path-parts.ts'
import { classNames } from '../../kit/class-names.ts'
import styles from './longform-style-dialog.module.css'
import { subtitleSizeText } from './style-layers.ts'

export function CurrentStylePanel({
  profile,
  voiceLabel,
}: {
  readonly profile: LongformProfile
  readonly voiceLabel: string | null
}) {
  const { channelName, personaName, logoPath, bumperPath, editor } = profile
  const rows = [
    ['목소리', voiceLabel ?? '목소리 미설정'],
    ['채널명', channelName || '—'],
    ['화자명', personaName || '—'],
    ['로고', logoPath ? pathBaseName(logoPath) : '없음'],
    ['자막 크기', subtitleSizeText(profile)],
    ['브릿지', bumperPath ? pathBaseName(bumperPath) : '없음'],
    ['편집 모드', editorLabel(editor)],
  ] as const
  return (
    <aside className={styles.now}>
      <p className={styles.caption}>NOW</p>
      <dl>
        {rows.map(([label, value]) => (
          <div key={label} className={classNames(styles.nowRow, label === '자막 크기' && styles.marked)}>
            <dt>{label}</dt>
            <dd title={value}>{value}</dd>
          </div>
        ))}
      </dl>
      <p className={styles.hint}>
        왼쪽에서 층을 고르면 아래에 그 층의 다이얼이 나와요 · 모니터는 지금 값으로 바로 그려요
      </p>
    </aside>
  )
}
