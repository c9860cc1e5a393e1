import { Paragraph } from '../kit/classic/surface.tsx'
import { GateCard } from './gate-card.tsx'
import type { LocalVoiceGate } from './root-screen.ts'

const passed: LocalVoiceGate = { decision: 'pass', slowCheck: false }

/** Everybody passes until the free local voice brings its model along. */
export function useLocalVoiceGate(_mayDownload: boolean): LocalVoiceGate {
  return passed
}

export function LocalVoiceGateScreen({ gate }: { readonly gate: LocalVoiceGate }) {
  return (
    <GateCard picture="🎙️" title="목소리를 준비하고 있어요">
      <Paragraph>
        {gate.decision === 'checking' ? '준비 상태를 확인하고 있어요.' : '목소리 모델이 준비되면 바로 시작해요.'}
      </Paragraph>
    </GateCard>
  )
}
