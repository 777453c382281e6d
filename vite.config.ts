import { defineConfig } from 'vite'
import { serveEmbeddingScript } from './scripts/embedding-script.ts'
import { publicRoot, sourceRoot } from './scripts/pages.ts'

/** For the development server; scripts/build-pages.ts makes what apps get. */
export default defineConfig({
  root: sourceRoot,
  publicDir: publicRoot,
  plugins: [serveEmbeddingScript()],
})
