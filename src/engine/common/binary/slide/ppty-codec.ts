import type { CPresentation } from '../../../slide/model/presentation'
import { NeedsCode } from '../../base/needs-code'
import type { DocumentCodec } from '../../editor/document-io/document-codecs'
import { beginPptyFile, writePptyFile } from './ppty-file'

/** Who has the open presentation. */
interface PresentationHolder {
  presentation: CPresentation
  /** A new one, with the events of the holder. */
  createPresentation(): CPresentation
}

interface BegunFile {
  readonly bytes: Uint8Array
  readonly presentation: CPresentation
  /** Reads the rest; throws `NeedsCode` as long as code for it is to come. */
  readonly finish: () => void
}

/** Reads and writes the presentation of the holder, which gets one when it is whole. */
export function pptyCodec(holder: PresentationHolder): DocumentCodec {
  /** Whoever has brought the code reads the same bytes again. */
  let waiting: BegunFile | undefined

  function begin(bytes: Uint8Array): BegunFile {
    const presentation = holder.createPresentation()
    return { bytes, presentation, finish: beginPptyFile(bytes, presentation) }
  }

  return {
    kind: 'slide',
    signature: 'PPTY',
    read(bytes) {
      const file = waiting?.bytes === bytes ? waiting : begin(bytes)
      waiting = undefined
      try {
        file.finish()
      } catch (cause) {
        if (cause instanceof NeedsCode) waiting = file
        throw cause
      }
      holder.presentation = file.presentation
    },
    write: () => writePptyFile(holder.presentation),
  }
}
