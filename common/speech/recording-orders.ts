import { recordOf, textsOf } from '../json-fields.ts'
import { flag, number, oneOf, orNull, type Reader, shape, text } from '../json-shape.ts'
import type { NarrationRequest } from './narration.ts'

/** A few more lines for a finished video. */
export interface RecordingFacts {
  /** Names the video. */
  readonly video: string
  /** As it was typed. */
  readonly text: string
  readonly request: NarrationRequest
  /** Long videos and shorts have their lines spoken by different operations. */
  readonly for: 'short' | 'long'
}

/** A paragraph of the studio's script, as it was sent. */
interface SentParagraph {
  readonly id: number
  readonly voice: string
  readonly text: string
}

export interface StudioRecordingFacts {
  readonly tab: string
  readonly request: NarrationRequest
  /** Null for the whole script. */
  readonly paragraph: SentParagraph | null
  readonly label: string
  /** Sound files were asked for. */
  readonly audio: boolean
}

/** It goes back to the service process as it came, so only what it can't do without is looked at. */
const readRequest: Reader<NarrationRequest> = (value) => {
  const request = recordOf(value)
  const { lines, provider, speed, billing } = request
  return {
    ...request,
    lines: textsOf(lines),
    provider: text(provider),
    speed: number(speed),
    billing: oneOf('byok', 'company')(billing),
  }
}

export const recordingOrderFacts = {
  recording: shape<RecordingFacts>({ video: text, text, request: readRequest, for: oneOf('short', 'long') }),
  studioRecording: shape<StudioRecordingFacts>({
    tab: text,
    request: readRequest,
    paragraph: orNull(shape<SentParagraph>({ id: number, voice: text, text })),
    label: text,
    audio: flag,
  }),
}
