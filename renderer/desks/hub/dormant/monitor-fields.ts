import { compactCount } from '../../../../common/staff/video-texts.ts'
import { hoursAgoText } from '../../../kit/texts/time-texts.ts'
import type { MemberProductionState, MonitorMatch, MonitorSection } from '../../../office/state/member-state.ts'

/** What only a desk that watches channels draws. */
export interface MonitorFields {
  readonly monError: string | null
  readonly monNote: string | null
  readonly channels: readonly { readonly id: string; readonly title: string; readonly initial: string }[]
  readonly buckets: readonly MonitorBucket[]
  readonly matches: readonly MonitorRow[]
  readonly onAddChannel: () => void
}

export interface MonitorBucket {
  readonly id: MonitorSection
  readonly label: string
  readonly count: number
  readonly selected: boolean
  readonly onClick: () => void
}

export interface MonitorRow {
  readonly videoId: string
  readonly title: string
  readonly channel: string
  readonly views: string
  /** How many times as many views as its rule asks for. */
  readonly hot: number
  readonly act: string
  readonly onAct: () => void
}

const bucketLabels = [
  ['discovered', '발견됨'],
  ['todo', '작업 예정'],
  ['done', '작업 완료'],
] as const

interface MonitorDesk {
  readonly work: Pick<MemberProductionState, 'monConfig' | 'monHasKey' | 'monMatches' | 'monSection' | 'monError'>
  readonly onSection: (section: MonitorSection) => void
  readonly onPromote: (videoId: string, status: MonitorSection) => void
  readonly onOpen: (link: string) => void
  readonly onAddChannel: () => void
}

export function monitorFields({ work, ...actions }: MonitorDesk): MonitorFields {
  const { monConfig, monHasKey, monMatches, monSection } = work
  const nextStep = (match: MonitorMatch): Pick<MonitorRow, 'act' | 'onAct'> => {
    switch (match.status) {
      case 'discovered':
        return { act: '작업 예정으로', onAct: () => actions.onPromote(match.videoId, 'todo') }
      case 'todo':
        return { act: '작업 완료로', onAct: () => actions.onPromote(match.videoId, 'done') }
      case 'done':
        return { act: '영상 열기', onAct: () => actions.onOpen(match.url) }
    }
  }
  return {
    monError: work.monError,
    monNote: monHasKey ? null : 'YouTube Data API 키가 필요해요. 우측 상단 설정에서 등록하면 채널을 확인할 수 있어요.',
    channels: (monConfig?.channels ?? []).map(({ id, title }) => ({ id, title, initial: [...title][0] ?? '?' })),
    buckets: bucketLabels.map(([id, label]) => ({
      id,
      label,
      count: monMatches.filter((match) => match.status === id).length,
      selected: id === monSection,
      onClick: () => actions.onSection(id),
    })),
    matches: monMatches
      .filter((match) => match.status === monSection)
      .map((match) => ({
        videoId: match.videoId,
        title: match.title,
        channel: `${match.channelTitle} · ${hoursAgoText(match.publishedAt)}`,
        views: compactCount(match.views),
        hot: Math.max(1, Math.round(match.views / Math.max(1, match.minViews))),
        ...nextStep(match),
      })),
    onAddChannel: actions.onAddChannel,
  }
}
