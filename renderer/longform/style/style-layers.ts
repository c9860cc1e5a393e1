import { clampTargetMinutes } from '../../../common/longform/length-targets.ts'
import { clampSubtitleSize, longformRecommendedZoomPct } from '../../../common/longform/logo-place.ts'
import { type LongformProfile, toEditorText } from '../../../common/longform/longform-profile.ts'
import { pathBaseName } from '../../../common/path-parts.ts'
import type { DialogLayer } from '../../style-editor/layered-dialog.tsx'

export type StyleLayerId = 'prep' | 'voice' | 'name' | 'sub' | 'frame' | 'bumper' | 'edit'

const tones: Readonly<Record<StyleLayerId, string>> = {
  prep: '#F0B94D',
  voice: '#F0913A',
  name: '#7C9CFF',
  sub: '#3DE07A',
  frame: '#FF8BA7',
  bumper: '#F0C674',
  edit: '#B48CFF',
}

export const toneOf = (layer: StyleLayerId) => tones[layer]

export const subtitleSizeText = ({ subtitleSize }: LongformProfile): string =>
  `크기 ${clampSubtitleSize(subtitleSize).toFixed(1)}${subtitleSize ? '' : ' (기본)'}`

export const zoomOf = ({ zoomPct }: LongformProfile) => zoomPct ?? longformRecommendedZoomPct
export const isFlipped = ({ flipHorizontal }: LongformProfile) => flipHorizontal !== false
export const frameText = (profile: LongformProfile) =>
  `${isFlipped(profile) ? '좌우반전' : '반전 없음'} · 줌 ${zoomOf(profile)}%`

/** The dialog's layers, each with what is set there. */
export function styleLayers(
  profile: LongformProfile,
  voiceLabel: string | null,
  prep: { readonly summary: string; readonly ok: boolean } | null,
): readonly (DialogLayer & { readonly id: StyleLayerId })[] {
  const layer = (id: StyleLayerId, title: string, summary: string, lit: boolean) => ({
    id,
    title,
    summary,
    lit,
    tone: tones[id],
  })
  const { channelName, personaName, logoPath, bumperPath } = profile
  const names = channelName ? [channelName, personaName].filter(Boolean).join(' · ') : '아직 없어요'
  const length = `${subtitleSizeText(profile)} · ${clampTargetMinutes(profile.targetMinutes)}분`
  return [
    ...(prep ? [layer('prep', 'API 키 등록', prep.summary, prep.ok)] : []),
    layer('voice', '목소리', voiceLabel ?? '목소리 미설정', profile.voiceId !== ''),
    layer('name', '이름', names + (logoPath ? ' · 로고' : ''), channelName !== ''),
    layer('sub', '자막 및 대본 길이', length, Boolean(profile.subtitleSize)),
    layer('frame', '화면 반전·줌', frameText(profile), true),
    layer('bumper', '브릿지 영상', bumperPath ? pathBaseName(bumperPath) : '없음 (선택)', Boolean(bumperPath)),
    layer('edit', '편집 모드', `${toEditorText(profile.editor)} 받기`, true),
  ]
}
