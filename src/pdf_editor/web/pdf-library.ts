/**
 * Loads the PDF library, in its builds for older web views. The viewer components use the library's core as a global
 * variable. The first import sets it, so the order must stay.
 */
import * as core from 'pdfjs-dist/legacy/build/pdf.mjs'
import * as components from 'pdfjs-dist/legacy/web/pdf_viewer.mjs'
import { anyAbortSignal, promiseWithResolvers } from './missing-functions'
import { mendTurnedStamps } from './turned-stamps'

// The library calls these functions without checking whether the web view has them.
AbortSignal.any ??= anyAbortSignal
Promise.withResolvers ??= promiseWithResolvers
mendTurnedStamps(core.AnnotationEditorLayer)

/**
 * Address of the folder with the library's files. It is next to the page and is filled by
 * scripts/copy-pdf-resources.ts.
 */
export const libraryFolder = new URL('library/', document.baseURI).href

core.GlobalWorkerOptions.workerSrc = `${libraryFolder}pdf.worker.min.mjs`

export { components, core }
