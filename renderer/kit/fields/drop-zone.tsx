import { type ReactNode, useState } from 'react'
import { classNames } from '../class-names.ts'
import { useDesktop } from '../service/desktop-context.ts'
import styles from './drop-zone.module.css'

interface DropZoneProps {
  /** Real paths of what was dropped, folders among them; never called for things that lie nowhere. */
  readonly onPaths: (paths: readonly string[]) => void
  readonly disabled?: boolean
  readonly className?: string | undefined
  /** Lies over the rest while files are held above it. */
  readonly whileOver?: ReactNode
  readonly children: ReactNode
}

/** Takes files and folders that are dragged into it from the desktop. */
export function DropZone({ onPaths, disabled = false, className, whileOver, children }: DropZoneProps) {
  const desktop = useDesktop()
  const [isOver, setIsOver] = useState(false)
  const take = async (files: readonly File[]) => {
    const paths = await Promise.all(files.map((file) => desktop.searchPathForFile(file).catch(() => '')))
    const found = paths.filter((path) => path !== '')
    if (found.length > 0) onPaths(found)
  }
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the keyboard uses the file dialog beside it
    <div
      className={classNames(styles.zone, isOver && styles.over, className)}
      onDragOver={(event) => {
        if (disabled || !event.dataTransfer.types.includes('Files')) return
        event.preventDefault()
        setIsOver(true)
      }}
      onDragLeave={(event) => {
        if (!(event.relatedTarget instanceof Node && event.currentTarget.contains(event.relatedTarget)))
          setIsOver(false)
      }}
      onDrop={(event) => {
        event.preventDefault()
        setIsOver(false)
        if (!disabled) void take([...event.dataTransfer.files])
      }}
    >
      {isOver && whileOver}
      {children}
    </div>
  )
}
