/*
 * Gives the themed button a fixed palette, one look per kind. The look travels as inline `style`,
 * so it doesn't follow the theme context, and the caller's own `style` is spread last to override
 * single properties.
 */
import type { CSSProperties } from 'react'
import { Button, type ButtonKind, type ButtonProps } from './button.tsx'

const looks: Readonly<Record<ButtonKind, CSSProperties>> = {
  primary: { background: '#2a9d8f', color: '#fff', border: '1px solid #2a9d8f' },
  accent: { background: 'linear-gradient(180deg, #bff4ea, #8fe7d9)', color: '#1f5a4e', border: '1px solid #bdeee5' },
  secondary: { background: '#ffffff', color: '#24554a', border: '1px solid #c9ddd4' },
  ghost: { background: 'transparent', color: '#587066', border: '1px solid transparent' },
}

/** The classic screens' button in the archive's green. */
export function GreenButton({ kind = 'primary', style, ...button }: ButtonProps) {
  return <Button {...button} kind={kind} style={{ ...looks[kind], ...style }} />
}
