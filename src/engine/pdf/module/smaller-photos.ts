/** Scales down the photos of a file, for clipboards that have no room for all of it. */
import { PDFArray, type PDFDict, PDFName, type PDFObject, PDFRawStream } from '@cantoo/pdf-lib'
import { decodeBase64, encodeBase64 } from '../../common/base/base64'
import { platform } from '../../common/base/platform'
import { asNumber } from './annotation-values'
import { loadRawFile, writeRawFile } from './raw-file'

const key = (name: string): PDFName => PDFName.of(name)
const rgb = key('DeviceRGB')

const photoQuality = 0.8
/** Number of pixels that large photos keep together, so that the text of a scanned page can still be read. */
const leastPixels = 700_000
/** Smallest part of its pixels that any photo keeps. */
const leastPart = 1 / 16
/** Factor for the first attempt. Most photos were compressed less than they are here. */
const firstScale = 1.3
/** Largest factor for the width and height of a photo that is still too large. */
const nextScale = 0.97

/**
 * Returns the file with smaller photos, so that it has about `longest` bytes. Returns undefined if too little would
 * remain of them.
 */
export async function shrinkPhotos(bytes: Uint8Array, longest: number): Promise<Uint8Array<ArrayBuffer> | undefined> {
  const raw = await loadRawFile(bytes)
  const { context } = raw
  const objects = context.enumerateIndirectObjects()
  const masks = new Set(objects.map(([, object]) => object instanceof PDFRawStream && object.dict.get(key('SMask'))))
  const photos = objects
    .flatMap(([ref, object]) =>
      object instanceof PDFRawStream && !masks.has(ref) && isPhoto(object.dict) ? [{ ref, photo: object }] : [],
    )
    .toSorted((one, other) => one.photo.contents.length - other.photo.contents.length)
  let length = photos.reduce((sum, { photo }) => sum + photo.contents.length, 0)
  let room = longest - bytes.length + length
  if (room <= 0) return undefined
  for (const [index, { ref, photo }] of photos.entries()) {
    const { dict, contents } = photo
    // Half of the room is divided equally, so that logos stay as they are. Larger photos get what smaller ones leave.
    const most = (room * (1 / (photos.length - index) + contents.length / length)) / 2
    const smaller = contents.length > most && (await shrink(contents, most, leastPixels / photos.length))
    if (smaller === undefined) return undefined
    length -= contents.length
    room -= smaller ? smaller.file.length : contents.length
    if (!smaller) continue
    const dictionary = dict.clone(context)
    dictionary.set(key('Width'), context.obj(smaller.width))
    dictionary.set(key('Height'), context.obj(smaller.height))
    dictionary.set(key('ColorSpace'), rgb)
    dictionary.delete(key('DecodeParms'))
    context.assign(ref, PDFRawStream.of(dictionary, smaller.file))
  }
  return writeRawFile(raw)
}

/** Whether a stream is a JPEG file with colours that a canvas can show and write. */
function isPhoto(dictionary: PDFDict): boolean {
  const read = (name: string): PDFObject | undefined => dictionary.lookup(key(name))
  const [filter, colors] = [read('Filter'), read('ColorSpace')]
  const onlyFilter = filter instanceof PDFArray && filter.size() === 1 ? filter.lookup(0) : filter
  const profile = colors instanceof PDFArray && colors.lookup(0) === key('ICCBased') ? colors.lookup(1) : undefined
  const channels = profile instanceof PDFRawStream ? asNumber(profile.dict.lookup(key('N'))) : undefined
  const isPlain = colors === rgb || colors === key('DeviceGray') || channels === 1 || channels === 3
  return onlyFilter === key('DCTDecode') && isPlain && !read('Decode') && !(read('Mask') instanceof PDFArray)
}

async function shrink(photo: Uint8Array, longest: number, least: number) {
  const address = `data:image/jpeg;base64,${encodeBase64(withoutOrientation(photo))}`
  const picture = await platform.loadPicture(address).catch(() => undefined)
  if (!picture) return undefined
  const pixels = picture.width * picture.height
  let scale = Math.min(1, firstScale * Math.sqrt(longest / photo.length))
  for (;;) {
    const [width, height] = [Math.ceil(picture.width * scale), Math.ceil(picture.height * scale)]
    if (width * height < Math.min(least, pixels * leastPart)) return undefined
    const canvas = platform.createCanvas(width, height)
    canvas.getContext('2d', { alpha: false })?.drawImage(picture, 0, 0, width, height)
    const [, data = ''] = canvas.toDataURL('image/jpeg', photoQuality).split(',')
    const file = decodeBase64(data)
    if (!file?.length) return undefined
    if (file.length <= longest) return { file, width, height }
    scale *= Math.min(nextScale, Math.sqrt(longest / file.length))
  }
}

/**
 * Returns a JPEG file whose notes from the camera are marked as something unknown. Browsers would turn the photo as the
 * notes say, but PDF files ignore them.
 */
function withoutOrientation(photo: Uint8Array): Uint8Array {
  const [firstKind, cameraNotes, unknown] = [0xe0, 0xe1, 0xef]
  const copy = photo.slice()
  for (let at = 2; copy[at] === 0xff && copy[at + 1]! >= firstKind && copy[at + 1]! <= unknown;) {
    if (copy[at + 1] === cameraNotes) copy[at + 1] = unknown
    at += 2 + copy[at + 2]! * 256 + copy[at + 3]!
  }
  return copy
}
