/// <reference types="vite/client" />

import 'react'

declare module 'react' {
  /** Components hand colours and measures to their style sheets as custom properties. */
  interface CSSProperties {
    [property: `--${string}`]: string | number | undefined
  }
}
