import type { WrappedPdfiumModule } from '@embedpdf/pdfium'
import type { ModuleHeap } from './module-heap'

export interface OpenedModule {
  readonly module: WrappedPdfiumModule
  readonly heap: ModuleHeap
}

/**
 * Opens a file in the module, changes it, and returns it completely rewritten. `change` gets the module's number for
 * the file.
 */
export function changedFile(
  { module, heap }: OpenedModule,
  bytes: Uint8Array<ArrayBuffer>,
  password: string,
  change?: (file: number) => void,
): Uint8Array<ArrayBuffer> {
  const at = heap.store(bytes)
  const file = module.FPDF_LoadMemDocument(at, bytes.length, password)
  const writer = module.PDFiumExt_OpenFileWriter()
  try {
    if (file === 0) throw new Error('The file could not be opened again')
    change?.(file)
    module.PDFiumExt_SaveAsCopy(file, writer)
    const size = module.PDFiumExt_GetFileWriterSize(writer)
    if (size <= 0) throw new Error('The file could not be written')
    return heap.using(size, to => {
      module.PDFiumExt_GetFileWriterData(writer, to, size)
      return heap.copy(to, size)
    })
  } finally {
    module.PDFiumExt_CloseFileWriter(writer)
    if (file !== 0) module.FPDF_CloseDocument(file)
    heap.free(at)
  }
}
