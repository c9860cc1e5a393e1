import type { TtsStudioError } from '../../../common/speech/narration.ts'
import { Button } from '../../kit/button.tsx'
import { useDesktop } from '../../kit/service/desktop-context.ts'
import { openLink } from '../../kit/service/open-link.ts'
import { errorHelpLink } from './speech-texts.ts'

/** Opens the page on which the user can do something about a failure, where the service has named one. */
export function HelpButton({ error }: { readonly error: TtsStudioError }) {
  const desktop = useDesktop()
  const help = errorHelpLink(error)
  if (!help) return null
  return (
    <Button look="tiny" onClick={() => openLink(desktop, help.url)}>
      {`🔗 ${help.label}`}
    </Button>
  )
}
