import type { WrappedPdfiumModule } from '@embedpdf/pdfium'
import { platform } from '../../common/base/platform'
import type { PdfRenderingModule } from '../module/rendering-module'

export type CreateModule = () => PdfRenderingModule

let started: Promise<WrappedPdfiumModule> | undefined

/**
 * Loads the code that reads PDF files, which is large and only fetched when it is needed. If fetching fails, the next
 * call tries again.
 */
export async function loadModule(): Promise<CreateModule> {
  const [{ CDrawingFile }, module] = await Promise.all([import('../module/drawing-file'), startedModule()])
  return () => new CDrawingFile(module, replaceModule)
}

function startedModule(): Promise<WrappedPdfiumModule> {
  started ??= fetchModule().catch((error: unknown) => {
    started = undefined
    throw error
  })
  return started
}

async function fetchModule(): Promise<WrappedPdfiumModule> {
  const code = import('../module/drawing-file')
  const { default: address } = await import('@embedpdf/pdfium/pdfium.wasm?url')
  const bytes = platform.fetchBytes(new URL(address, globalThis.location?.href ?? 'file:///').href)
  const [{ startModule }, wasm] = await Promise.all([code, bytes])
  return startModule(wasm)
}

function replaceModule(): Promise<WrappedPdfiumModule> {
  started = undefined
  return startedModule()
}
