/*
 * Turns a screenshot into a list of channel links by shrinking the image, having an AI task read
 * it, and passing the reply through the same parser that adding uses.
 */
import { messageOf } from '../../../../common/error-message.ts'
import type { AiGateway } from '../../../ai-gateway/ai-gateway.ts'
import { LlmGatewayError } from '../../../ai-gateway/gateway-errors.ts'
import { shrinkImageForModel } from '../../../ai-gateway/model-image.ts'
import type { Images } from '../../../platform/platform.ts'
import { parseChannelLinks } from './channel-links.ts'

/** Reads the channels' links off a screenshot; one a line, in forms that adding understands. */
export async function readChannelLinksFromImage(
  dataUrl: string,
  gateway: Pick<AiGateway, 'runAiTask'>,
  images: Pick<Images, 'convert'>,
): Promise<string> {
  // Takes base64 data URLs of an image type only; line breaks within the data are allowed.
  const parts = /^data:(image\/[a-z0-9.+-]+);base64,([A-Za-z0-9+/=\s]+)$/i.exec(dataUrl.trim())
  const [, mime, data] = parts ?? []
  if (!mime || !data) throw new Error('사진을 읽지 못했어요(형식이 이미지가 아닙니다).')
  const image = await shrinkImageForModel({ mime, data }, images)
  const reply = await gateway
    .runAiTask('hotclip.ocr', { vars: { image }, agentId: 'hotclip' })
    .catch((error: unknown) => {
      // Gateway errors keep their type for the caller; others are wrapped in a readable message.
      throw error instanceof LlmGatewayError ? error : new Error(`사진 읽기 실패: ${messageOf(error)}`)
    })
  // Parsing drops whatever else the model wrote. If no link is found, the result is an empty
  // string.
  const { channelIds, videoIds, handles } = parseChannelLinks(reply.text)
  const links = [...channelIds, ...videoIds.map((id) => `https://youtu.be/${id}`), ...handles.map((name) => `@${name}`)]
  return links.join('\n')
}
