import { ParseSpeeds, PDFDocument, PDFInvalidObject } from '@cantoo/pdf-lib'
import { changedFile, type OpenedModule } from './changed-file'
import { guardMetadata } from './file-metadata'
import { trackChanges } from './tracked-changes'
import { typePages } from './typed-pages'
import { limitUnpacking } from './unpacking-limit'

/**
 * What the objects of a file are loaded for: to read them, to append changes to the original bytes if the file allows
 * it, or to write the whole file again.
 */
export type RawFileUse = 'read' | 'append' | 'rewrite'

interface RawFileOptions {
  /**
   * Password of a protected file, which can be empty. Without it, nothing is decrypted, and protected attachments stay
   * as they are.
   */
  readonly password?: string | undefined
  /** Whether saving appends the changes to the original bytes. */
  readonly isAppended?: boolean
  /** Whether loading fails if the library can't read one of the objects, which would be lost. */
  readonly isComplete?: boolean
}

/**
 * Whether a file begins with its header. If other data precede it, places in the file are counted from the header, and
 * changes can't be appended.
 */
const beginsWithHeader = (bytes: Uint8Array): boolean => String.fromCharCode(...bytes.subarray(0, 5)) === '%PDF-'

/** Loads the objects of a file. Fails for some files that the WebAssembly module can open. */
export async function loadRawFile(
  bytes: Uint8Array,
  { password, isAppended = false, isComplete = false }: RawFileOptions = {},
): Promise<PDFDocument> {
  await limitUnpacking()
  const raw = await PDFDocument.load(bytes, {
    ...(password === undefined ? { ignoreEncryption: true } : { password }),
    parseSpeed: ParseSpeeds.Fast,
    updateMetadata: false,
    forIncrementalUpdate: isAppended,
    // A protected file is first read without its password, which always fails for some objects.
    throwOnInvalidObject: isComplete && password === undefined,
  })
  if (isComplete && password !== undefined && hasDamage(raw)) throw new Error('An object of the file is damaged')
  typePages(raw)
  if (raw.getPageCount() === 0) throw new Error('The pages of the file could not be found')
  if (isAppended) trackChanges(raw)
  return raw
}

const hasDamage = ({ context }: PDFDocument): boolean =>
  context.enumerateIndirectObjects().some(([, object]) => object instanceof PDFInvalidObject)

/**
 * Loads the objects of any file that the WebAssembly module can open. `password` is undefined for files without
 * protection. If the library can't read the whole file, the module writes it again first. It also does so before the
 * library writes the whole file, because the library can cut off streams that contain the word "endstream".
 */
export async function loadAnyFile(
  opened: OpenedModule,
  bytes: Uint8Array<ArrayBuffer>,
  password: string | undefined,
  use: RawFileUse,
): Promise<PDFDocument> {
  const isAppended = use === 'append' && password === undefined && beginsWithHeader(bytes)
  if (use === 'read' || isAppended) {
    try {
      return await loadRawFile(bytes, { password, isAppended, isComplete: true })
    } catch {
      // The module can read more files than the library.
    }
  }
  return loadRawFile(changedFile(opened, bytes, password ?? ''))
}

/** Returns the file with its changes, in a form that the WebAssembly module can also write again. */
export async function writeRawFile(raw: PDFDocument): Promise<Uint8Array<ArrayBuffer>> {
  const isAppended = raw.context.pdfFileDetails.originalBytes !== undefined
  if (!isAppended) guardMetadata(raw)
  return new Uint8Array(await raw.save({ updateFieldAppearances: false }))
}
