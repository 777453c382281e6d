import { platform } from '../../common/base/platform'
import type { PdfRenderingModule } from '../module/rendering-module'

export type CreateModule = () => PdfRenderingModule

let loading: Promise<CreateModule> | undefined

/** The code that reads PDF files is large: it comes with the first of them. What can't be fetched is tried again with the next one. */
export function loadModule(): Promise<CreateModule> {
  loading ??= fetchModule().catch((error: unknown) => {
    loading = undefined
    throw error
  })
  return loading
}

async function fetchModule(): Promise<CreateModule> {
  const code = import('../module/drawing-file')
  const { default: address } = await import('@embedpdf/pdfium/pdfium.wasm?url')
  const bytes = platform.fetchBytes(new URL(address, globalThis.location?.href ?? 'file:///').href)
  const [{ CDrawingFile, startModule }, wasm] = await Promise.all([code, bytes])
  const module = await startModule(wasm)
  return () => new CDrawingFile(module)
}

/** It has failed in a way that leaves its memory in disorder: the next file gets a new one. */
export function forgetModule(): void {
  loading = undefined
}
