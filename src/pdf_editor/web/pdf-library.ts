/**
 * The library for PDF files in its builds for older web views. The viewer components find the library's core as a
 * global, which the first import sets: keep the order.
 */
import * as core from 'pdfjs-dist/legacy/build/pdf.mjs'
import * as components from 'pdfjs-dist/legacy/web/pdf_viewer.mjs'
import { anyAbortSignal, promiseWithResolvers } from './missing-functions'
import { mendTurnedStamps } from './turned-stamps'

// The library calls them without asking whether the web view has them.
AbortSignal.any ??= anyAbortSignal
Promise.withResolvers ??= promiseWithResolvers
mendTurnedStamps(core.AnnotationEditorLayer)

/** Beside the page; scripts/copy-pdf-resources.ts fills it. */
export const libraryFolder = new URL('library/', document.baseURI).href

core.GlobalWorkerOptions.workerSrc = `${libraryFolder}pdf.worker.min.mjs`

export { components, core }
