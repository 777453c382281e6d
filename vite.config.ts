import { defineConfig } from 'vite'
import { serveClassicScripts } from './scripts/classic-scripts.ts'
import { publicRoot, serveLoaderPages, sourceRoot } from './scripts/pages.ts'

/** For the development server; scripts/build-pages.ts makes what apps get. */
export default defineConfig({
  root: sourceRoot,
  publicDir: publicRoot,
  plugins: [serveClassicScripts(), serveLoaderPages()],
  // No other site may show the pages in a frame: they read documents with the user's rights.
  server: { headers: { 'Content-Security-Policy': "frame-ancestors 'self'" } },
})
