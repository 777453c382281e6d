/** What files call the pictures of their drawings. The bytes stand once in the document's own list. */
import { onResetEngine } from '../../base/reset-engine'
import type { PictureNames } from '../../base/picture-names'
import { imageAddress, imageIdOf, MediaFolder, mediaAddressFor } from '../../images/image-addresses'
import { dataAddressOf, keepPictureData } from '../../images/user-pictures'
import { mediaName, mediaNumber } from './document-media'

export type MediaList = ReadonlyMap<string, string>

const none: MediaList = new Map()

const metafileEnding = /(?<=\.)(emf|wmf)$/i
/** Metafiles are shown by the picture of the same name that stands beside them. Saved files name them again. */
const metafiles = new Map<string, string>()
onResetEngine(() => metafiles.clear())

export class ReadPictureNames implements PictureNames {
  /** The ids of all pictures that were met. */
  readonly met = new Set<string>()
  /** The names that they have in the file. */
  get names(): ReadonlySet<string> {
    return new Set(this.ids.keys())
  }

  private readonly media: MediaList
  private readonly ids = new Map<string, string>()

  constructor(media = none) {
    this.media = media
  }

  idOf(name: string): string {
    const known = this.ids.get(name)
    if (known !== undefined) return known
    const id = this.findId(this.media.get(name) ?? name)
    this.ids.set(name, id)
    this.met.add(id)
    return id
  }

  private findId(path: string): string {
    const id = keepPictureData(path) ?? imageIdOf(path) ?? withoutFolder(path)
    if (!metafileEnding.test(id)) return id
    const shown = id.replace(metafileEnding, 'svg')
    metafiles.set(shown, id)
    return shown
  }

  nameOf(id: string): string {
    return id
  }
}

function withoutFolder(path: string): string {
  return path.startsWith(MediaFolder) ? path.slice(MediaFolder.length) : path
}

export class WrittenPictureNames implements PictureNames {
  /** Pictures that the document's list does not have yet: their data addresses by their new names. */
  readonly added = new Map<string, string>()
  private readonly media: MediaList
  private readonly isForClipboard: boolean
  private readonly names = new Map<string, string>()
  private namesOfData: ReadonlyMap<string, string> | undefined
  private lastNumber: number

  constructor(media = none, isForClipboard = false) {
    this.media = media
    this.lastNumber = Math.max(0, ...[...media.keys()].map(mediaNumber))
    this.isForClipboard = isForClipboard
  }

  nameOf(id: string): string {
    const known = this.names.get(id)
    if (known !== undefined) return known
    const name = this.findName(id)
    this.names.set(id, name)
    return name
  }

  private findName(id: string): string {
    const data = dataAddressOf(id)
    // Another document knows no name of this one.
    if (this.isForClipboard) return data ?? imageAddress(id) ?? id
    if (data !== undefined) return this.nameOfData(id, data)
    const stored = metafiles.get(id) ?? id
    return mediaAddressFor(imageAddress(stored) ?? '') ?? stored
  }

  private nameOfData(id: string, data: string): string {
    this.namesOfData ??= new Map([...this.media].map(([name, address]) => [address, name]))
    const listed = this.namesOfData.get(data)
    if (listed !== undefined) return listed
    const name = mediaName(++this.lastNumber, id.slice(id.lastIndexOf('.')))
    this.added.set(name, data)
    return name
  }

  /** All names that drawings have in the file. */
  get used(): ReadonlySet<string> {
    return new Set(this.names.values())
  }

  idOf(name: string): string {
    return name
  }
}
