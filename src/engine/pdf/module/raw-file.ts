import { ParseSpeeds, PDFDocument } from '@cantoo/pdf-lib'
import { changedFile, type OpenedModule } from './changed-file'
import { guardMetadata } from './file-metadata'
import { trackChanges } from './tracked-changes'
import { typePages } from './typed-pages'
import { limitUnpacking } from './unpacking-limit'

interface RawFileOptions {
  /**
   * Password of a protected file, which can be empty. Without it, nothing is decrypted, and protected attachments stay
   * as they are.
   */
  readonly password?: string | undefined
  /** Whether saving appends the changes to the original bytes if the file allows it. */
  readonly isAppended?: boolean
}

/**
 * Whether a file begins with its header. If other data precede it, places in the file are counted from the header, and
 * changes can't be appended.
 */
const beginsWithHeader = (bytes: Uint8Array): boolean => String.fromCharCode(...bytes.subarray(0, 5)) === '%PDF-'

/** Loads the objects of a file. Fails for some files that the WebAssembly module can open. */
export async function loadRawFile(
  bytes: Uint8Array,
  { password, isAppended = false }: RawFileOptions = {},
): Promise<PDFDocument> {
  await limitUnpacking()
  const forIncrementalUpdate = isAppended && beginsWithHeader(bytes)
  const raw = await PDFDocument.load(bytes, {
    ...(password === undefined ? { ignoreEncryption: true } : { password }),
    parseSpeed: ParseSpeeds.Fast,
    updateMetadata: false,
    forIncrementalUpdate,
  })
  typePages(raw)
  if (raw.getPageCount() === 0) throw new Error('The pages of the file could not be found')
  if (forIncrementalUpdate) trackChanges(raw)
  return raw
}

/**
 * Loads the objects of any file that the WebAssembly module can open. If a file can't be read as it is, the module
 * writes it again first.
 */
export function loadAnyFile(
  opened: OpenedModule,
  bytes: Uint8Array<ArrayBuffer>,
  options: RawFileOptions,
): Promise<PDFDocument> {
  return loadRawFile(bytes, options).catch(() => loadRawFile(changedFile(opened, bytes, options.password ?? '')))
}

/** Returns the file with its changes, in a form that the WebAssembly module can also write again. */
export async function writeRawFile(raw: PDFDocument): Promise<Uint8Array<ArrayBuffer>> {
  const isAppended = raw.context.pdfFileDetails.originalBytes !== undefined
  if (!isAppended) guardMetadata(raw)
  return new Uint8Array(await raw.save({ updateFieldAppearances: false }))
}
