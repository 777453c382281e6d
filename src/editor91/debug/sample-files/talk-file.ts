import { keepPictureData } from '../../../engine/common/images/user-pictures'
import { writePptyFile } from '../../../engine/common/binary/slide/ppty-file'
import { createAnimatedPresentation } from './animations'
import { writeReceivedPresentation } from './received-talk'
import { createAlbum, createLongPresentation, createSamplePresentation } from './talk'

/**
 * Returns the files of the sample presentations, by their names. They are written when pages are built. `picture` is
 * the data address of the picture that the presentations contain.
 */
export function writePresentations(picture: string): Readonly<Record<string, Uint8Array>> {
  const address = keepPictureData(picture) ?? ''
  return {
    talk: writePptyFile(createSamplePresentation(undefined, address)),
    album: writePptyFile(createAlbum(address)),
    long: writePptyFile(createLongPresentation()),
    animations: writePptyFile(createAnimatedPresentation()),
    received: writeReceivedPresentation(address),
  }
}
