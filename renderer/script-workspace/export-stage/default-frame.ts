import { windowFrameTemplate } from '../../../common/production/frame-templates.ts'
import type { ReferenceExtract } from '../../../common/production/remake-script.ts'
import { ignoreFailure } from '../../kit/service/desktop-context.ts'
import { decorCache, decorTplCache, defaultDecorCache } from '../../production/draft/production-stores.ts'
import { renderSkinPreview } from './default-decoration.ts'

const sampleCaption = '자막 예시'

/** Puts a reference into the usual frame, unless it has one. An export does without when there is none. */
export function prepareFrame(extract: ReferenceExtract): void {
  if (decorCache.has(extract)) return
  const title = extract.top_text || extract.title || 'Tallowin'
  const frame = renderSkinPreview(title, sampleCaption).then((layout) => {
    if (decorCache.has(extract)) return
    decorCache.set(extract, layout)
    defaultDecorCache.set(extract, layout)
    if (!decorTplCache.has(extract)) decorTplCache.set(extract, windowFrameTemplate.id)
  })
  ignoreFailure(frame)
}
