import { keepPictureData } from '../../engine/common/images/user-pictures'
import { writePptyFile } from '../../engine/common/binary/slide/ppty-file'
import { createAnimatedTalk } from './sample-animations'
import { createAlbum, createLongTalk, createTalk } from './sample-talk'

/** The samples as payloads, by their names. They are written when pages are built, with the data of their picture. */
export function writeTalks(picture: string): Readonly<Record<string, Uint8Array>> {
  const address = keepPictureData(picture) ?? ''
  return {
    talk: writePptyFile(createTalk(undefined, address)),
    album: writePptyFile(createAlbum(address)),
    long: writePptyFile(createLongTalk()),
    animations: writePptyFile(createAnimatedTalk()),
  }
}
