import { useState } from 'react'
import { Button } from '../../kit/button.tsx'
import { LibraryFilePicker } from '../../production/library-picker/library-file-picker.tsx'
import { goOnWithoutOriginal } from '../original/proceed-without-original.ts'
import { useScriptSession } from '../script-session.ts'
import { useWorkspaceHost } from '../workspace-host.ts'

interface RematchButtonsProps {
  /** The user's own film was the wrong one, so another one comes first. */
  readonly missed?: boolean
  /** Something else has to be done before. */
  readonly later?: boolean
}

/** Searching the original again, everywhere or in one film. */
export function RematchButtons({ missed = false, later = false }: RematchButtonsProps) {
  const { onRematch, origRematch } = useWorkspaceHost()
  const [picking, setPicking] = useState(false)
  if (!onRematch) return null
  const oneFilmButton = (
    <Button key="pick" look={missed ? 'banner' : 'bannerQuiet'} disabled={origRematch} onClick={() => setPicking(true)}>
      {missed ? '다른 파일로 다시 대조' : '다른 파일로 대조'}
    </Button>
  )
  const everywhereButton = (
    <Button
      key="again"
      look={missed || later ? 'bannerQuiet' : 'banner'}
      disabled={origRematch}
      onClick={() => onRematch('auto')}
    >
      {missed ? '자동으로 찾아보기' : origRematch ? '다시 찾는 중…' : '다시 찾기'}
    </Button>
  )
  return (
    <>
      {missed ? [oneFilmButton, everywhereButton] : [everywhereButton, oneFilmButton]}
      {picking && (
        <LibraryFilePicker
          onPick={(film) => {
            setPicking(false)
            onRematch(film)
          }}
          onClose={() => setPicking(false)}
        />
      )}
    </>
  )
}

export function GoOnButton({ disabled = false }: { readonly disabled?: boolean }) {
  const session = useScriptSession()
  return (
    <Button look="bannerQuiet" disabled={disabled} onClick={() => goOnWithoutOriginal(session)}>
      원본 없이 진행 →
    </Button>
  )
}
