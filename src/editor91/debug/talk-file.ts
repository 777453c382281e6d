import { keepPictureData } from '../../engine/common/images/user-pictures'
import { writePptyFile } from '../../engine/common/binary/slide/ppty-file'
import { createTalk } from './sample-talk'

/** The sample talk as a payload. It is written when pages are built, with the data of its picture: see `scripts/build-sample-talks.ts`. */
export function writeTalk(picture: string): Uint8Array<ArrayBuffer> {
  return writePptyFile(createTalk(undefined, keepPictureData(picture)))
}
