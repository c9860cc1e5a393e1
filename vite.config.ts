import { defineConfig, type Plugin } from 'vite'

/** The packages of fonts bring each file twice; no browser that runs the page reads the older kind. */
const newerFontsOnly: Plugin = {
  name: 'newer-fonts-only',
  generateBundle(_options, bundle) {
    for (const [name, file] of Object.entries(bundle)) {
      if (name.endsWith('.woff')) delete bundle[name]
      if (file.type !== 'asset' || !name.endsWith('.css')) continue
      const styles = typeof file.source === 'string' ? file.source : new TextDecoder().decode(file.source)
      file.source = styles.replaceAll(/,\s*url\([^)]*\.woff\)\s*format\(["']?woff["']?\)/g, '')
    }
  },
}

/** The page: one built bundle that the service process serves on its own origin. */
export default defineConfig({
  root: 'renderer',
  base: '/',
  publicDir: false,
  plugins: [newerFontsOnly],
  build: {
    outDir: '../dist/page',
    emptyOutDir: true,
    target: 'chrome130',
    // Pictures and fonts stay files of their own, so that a desk loads only what it shows.
    assetsInlineLimit: 0,
  },
})
