import { fileURLToPath } from 'node:url'
import { defineConfig } from 'vite'
import { embeddingScript } from './scripts/embedding-script.ts'

const fromHere = (path: string) => fileURLToPath(new URL(path, import.meta.url))

export default defineConfig({
  root: fromHere('src'),
  base: './',
  publicDir: fromHere('public'),
  plugins: [
    embeddingScript({
      entry: fromHere('src/web-apps/apps/api/documents/api.ts'),
      address: 'web-apps/apps/api/documents/api.js',
    }),
  ],
  build: { outDir: fromHere('dist'), emptyOutDir: true },
})
