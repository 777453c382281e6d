import type { CPresentation } from '../../../slide/model/presentation'
import type { DocumentCodec } from '../../editor/document-io/document-codecs'
import { readPptyFile, writePptyFile } from './ppty-file'

/** Who has the open presentation. */
interface PresentationHolder {
  presentation: CPresentation
  /** A new one, with the events of the holder. */
  createPresentation(): CPresentation
}

/** Reads and writes the presentation of the holder, which gets one when it is whole. */
export function pptyCodec(holder: PresentationHolder): DocumentCodec {
  return {
    kind: 'slide',
    signature: 'PPTY',
    read(bytes) {
      const presentation = holder.createPresentation()
      readPptyFile(bytes, presentation)
      holder.presentation = presentation
    },
    write: () => writePptyFile(holder.presentation),
  }
}
