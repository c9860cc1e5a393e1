import { type DragEvent, useEffect, useEffectEvent, useState } from 'react'
import { frameExportScale, frameStage } from '../../../../common/production/frame-templates.ts'
import { blobToDataUrl } from '../../../kit/data-url.ts'
import { type FrameEditor, select, setLogo } from './frame-editor.ts'

/** A picture file becomes the logo; anything else is left alone. */
export async function takeLogo(editor: FrameEditor, file: File | null | undefined): Promise<void> {
  if (!file?.type.startsWith('image/')) return
  const src = await noLargerThanShown(file)
    .then(blobToDataUrl)
    .catch(() => null)
  if (src === null) return
  setLogo(editor, src)
  select(editor, 'logo')
}

const mostPixels = frameStage.width * frameExportScale

/** A photo as it comes from a camera would make every save of the remake heavy, and no more of it would be seen. */
async function noLargerThanShown(file: Blob): Promise<Blob> {
  const picture = await createImageBitmap(file).catch(() => null)
  const scale = picture ? mostPixels / Math.max(picture.width, picture.height) : 1
  if (!picture || scale >= 1) return file
  const canvas = new OffscreenCanvas(Math.round(picture.width * scale), Math.round(picture.height * scale))
  canvas.getContext('2d')?.drawImage(picture, 0, 0, canvas.width, canvas.height)
  return canvas.convertToBlob()
}

/** Whether files are held over the place, and what makes it take them. */
export function useLogoDrop(editor: FrameEditor) {
  const [isOver, setIsOver] = useState(false)
  const handlers = {
    onDragOver(event: DragEvent) {
      if (!event.dataTransfer.types.includes('Files')) return
      event.preventDefault()
      setIsOver(true)
    },
    onDragLeave: () => setIsOver(false),
    onDrop(event: DragEvent) {
      event.preventDefault()
      setIsOver(false)
      void takeLogo(editor, event.dataTransfer.files[0])
    },
  }
  return [isOver, handlers] as const
}

/** While the logo is selected, a picture that is pasted anywhere in the window becomes it. */
export function usePastedLogo(editor: FrameEditor, isSelected: boolean): void {
  const paste = useEffectEvent((event: ClipboardEvent) => {
    const items = [...(event.clipboardData?.items ?? [])]
    const picture = items.find(({ kind, type }) => kind === 'file' && type.startsWith('image/'))?.getAsFile()
    if (!picture) return
    event.preventDefault()
    event.stopPropagation()
    void takeLogo(editor, picture)
  })
  useEffect(() => {
    if (!isSelected) return undefined
    const listener = (event: ClipboardEvent) => paste(event)
    window.addEventListener('paste', listener, true)
    return () => window.removeEventListener('paste', listener, true)
  }, [isSelected])
}
