import type { WrappedPdfiumModule } from '@embedpdf/pdfium'
import { platform } from '../../common/base/platform'
import type { PdfRenderingModule } from '../module/rendering-module'

export type CreateModule = () => PdfRenderingModule

let started: Promise<WrappedPdfiumModule> | undefined

/** The code that reads PDF files is large: it comes with the first of them. What can't be fetched is tried again with the next one. */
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
