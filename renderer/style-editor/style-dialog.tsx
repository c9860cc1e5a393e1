import { LayeredDialog, usePastedPicture } from './layered-dialog.tsx'
import { partTones, type StyleLayer } from './layers.ts'
import { StylePanel, type StylePanelProps } from './style-panel.tsx'

interface StyleDialogProps extends Omit<StylePanelProps, 'layer'> {
  readonly title: string
  readonly layers: readonly [StyleLayer, ...StyleLayer[]]
  readonly selected: string
  readonly onSelect: (layer: string) => void
}

/** The style of shorts. Whatever is changed is saved. */
export function StyleDialog({ title, layers, selected, onSelect, ...panel }: StyleDialogProps) {
  const { desk, onClose } = panel
  const layer = layers.find(({ id }) => id === selected) ?? layers[0]
  usePastedPicture(layer.id === 'letterbox' ? desk.overlay.paste : layer.id === 'logo' ? desk.logo.paste : null)
  const shown = layers.map((one) => ({ ...one, tone: partTones[one.parts[0]] }))
  return (
    <LayeredDialog title={title} layers={shown} selected={layer.id} onSelect={onSelect} onClose={onClose}>
      <StylePanel key={layer.id} layer={layer} {...panel} />
    </LayeredDialog>
  )
}
