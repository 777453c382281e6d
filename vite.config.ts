import { defineConfig } from 'vite'
import { serveClassicScripts } from './scripts/classic-scripts.ts'
import { publicRoot, serveLoaderPages, sourceRoot } from './scripts/pages.ts'

/** Configuration of the development server. `scripts/build-pages.ts` builds the pages for apps. */
export default defineConfig({
  root: sourceRoot,
  publicDir: publicRoot,
  plugins: [serveClassicScripts(), serveLoaderPages()],
  // Other sites must not show the pages in a frame, because the pages read documents with the user's rights.
  server: { headers: { 'Content-Security-Policy': "frame-ancestors 'self'" } },
})
