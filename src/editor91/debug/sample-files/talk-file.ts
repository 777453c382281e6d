import { keepPictureData } from '../../../engine/common/images/user-pictures'
import { writePptyFile } from '../../../engine/common/binary/slide/ppty-file'
import { createAnimatedTalk } from './animations'
import { writeReceivedTalk } from './received-talk'
import { createAlbum, createLongTalk, createTalk } from './talk'

/**
 * Returns the payloads of the sample presentations by their names, when pages are built. `picture` is the data address
 * of their picture.
 */
export function writeTalks(picture: string): Readonly<Record<string, Uint8Array>> {
  const address = keepPictureData(picture) ?? ''
  return {
    talk: writePptyFile(createTalk(undefined, address)),
    album: writePptyFile(createAlbum(address)),
    long: writePptyFile(createLongTalk()),
    animations: writePptyFile(createAnimatedTalk()),
    received: writeReceivedTalk(address),
  }
}
