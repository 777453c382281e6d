import type { WrappedPdfiumModule } from '@embedpdf/pdfium'
import type { ModuleHeap } from './module-heap'

export interface OpenedModule {
  readonly module: WrappedPdfiumModule
  readonly heap: ModuleHeap
}

/** Password that no file has, because it can't be typed. */
const wrongPassword = '\u0001'

/**
 * Whether an open file is encrypted, except for its attachments. `at` and `length` say where its bytes are in the
 * WebAssembly module's memory.
 */
export function isEncrypted({ module }: OpenedModule, file: number, at: number, length: number): boolean {
  if (!module.EPDF_IsEncrypted(file)) return false
  // Any password opens a file in which only the attachments are encrypted.
  const again = module.FPDF_LoadMemDocument(at, length, wrongPassword)
  if (again !== 0) module.FPDF_CloseDocument(again)
  return again === 0
}

/**
 * Opens a file in the WebAssembly module, changes it, and returns it completely rewritten, without its protection.
 * `change` gets the module's number for the file.
 */
export function changedFile(
  opened: OpenedModule,
  bytes: Uint8Array<ArrayBuffer>,
  password: string,
  change?: (file: number) => void,
): Uint8Array<ArrayBuffer> {
  const { module, heap } = opened
  const at = heap.store(bytes)
  const file = module.FPDF_LoadMemDocument(at, bytes.length, password)
  const writer = module.PDFiumExt_OpenFileWriter()
  try {
    if (file === 0) throw new Error('The file could not be opened again')
    if (isEncrypted(opened, file, at, bytes.length)) module.EPDF_RemoveEncryption(file)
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
