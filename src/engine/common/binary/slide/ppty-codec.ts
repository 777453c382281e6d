import type { CPresentation } from '../../../slide/model/presentation'
import { NeedsCode } from '../../base/needs-code'
import type { DocumentCodec } from '../../editor/document-io/document-codecs'
import { beginPptyFile, writePptyFile } from './ppty-file'

/** Owner of the open presentation. */
interface PresentationHolder {
  presentation: CPresentation
  /** Returns a new presentation that reports its events to the holder. */
  createPresentation(): CPresentation
}

interface BegunFile {
  readonly bytes: Uint8Array
  readonly presentation: CPresentation
  /** Reads the rest of the file. Throws `NeedsCode` if code must be loaded first. */
  readonly finish: () => void
}

/** Returns a codec for the presentation of `holder`, which is only replaced by one that was read completely. */
export function pptyCodec(holder: PresentationHolder): DocumentCodec {
  /** A file that is waiting for code. It is continued when the same bytes are read again. */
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
    write: userName => writePptyFile(holder.presentation, userName),
  }
}
