import { defineConfig } from 'vite'

/** The page: one built bundle that the service process serves on its own origin. */
export default defineConfig({
  root: 'renderer',
  base: '/',
  publicDir: false,
  build: {
    outDir: '../dist/page',
    emptyOutDir: true,
    target: 'chrome130',
    // Pictures and fonts stay files of their own, so that a desk loads only what it shows.
    assetsInlineLimit: 0,
  },
})
