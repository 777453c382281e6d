/**
 * Translates between picture ids and the names of pictures in files. The picture data itself is stored once, in the
 * document's own list.
 */
import { coEditing } from '../../base/co-editing/co-editing-manager'
import { platform } from '../../base/platform'
import { onResetEngine } from '../../base/reset-engine'
import type { PictureNames } from '../../base/picture-names'
import { imageAddress, imageIdOf, mediaAddressFor, withoutMediaFolder } from '../../images/image-addresses'
import { dataAddressOf, keepPictureData } from '../../images/user-pictures'
import { DocumentMedia, mediaName } from './document-media'

const metafileEnding = /(?<=\.)(emf|wmf)$/i
/**
 * Ids of metafiles by the id of the picture shown instead, which has the same name and is stored beside the metafile.
 * Saved files refer to the metafile again.
 */
const metafiles = new Map<string, string>()
onResetEngine(() => metafiles.clear())

export class ReadPictureNames implements PictureNames {
  /** Ids of all pictures that were found while reading. */
  readonly met = new Set<string>()
  private readonly media: DocumentMedia
  private readonly ids = new Map<string, string>()
  private keepsAll = false

  constructor(media = new DocumentMedia()) {
    this.media = media
  }

  idOf(name: string): string {
    const known = this.ids.get(name)
    if (known !== undefined) return known
    const id = this.findId(this.media.addressesByName.get(name) ?? name)
    this.ids.set(name, id)
    this.met.add(id)
    return id
  }

  private findId(path: string): string {
    const keptId = keepPictureData(path)
    if (keptId !== undefined) return keptId
    const id = imageIdOf(path) ?? withoutMediaFolder(askHost('copyToMedia', path))
    if (!metafileEnding.test(id)) return id
    const shown = id.replace(metafileEnding, 'svg')
    metafiles.set(shown, id)
    return shown
  }

  /** Keeps all pictures of the document, because a part that was not read may use any of them. */
  keepAll(): void {
    this.keepsAll = true
  }

  finish(): void {
    if (!this.keepsAll) this.media.setNamed(new Set(this.ids.keys()))
  }

  nameOf(id: string): string {
    return id
  }
}

/**
 * Asks the host for the path of a picture. Returns `name` itself if the host has none, if several users edit the
 * document, or if `name` is outside the document.
 */
function askHost(call: 'copyToMedia' | 'getTemporaryPath', name: string): string {
  const isInside = !/^([a-z][a-z\d+.-]*:|[\\/])/i.test(name) && !name.split(/[\\/]/).includes('..')
  return (isInside && coEditing.isSingleUser() && platform[call]?.(name)) || name
}

export class WrittenPictureNames implements PictureNames {
  /** Data addresses of pictures that the document doesn't have yet, by number. */
  private readonly added = new Map<number, string>()
  private readonly media: DocumentMedia
  private readonly isForClipboard: boolean
  private readonly otherData: ((id: string) => string | undefined) | undefined
  private readonly names = new Map<string, string>()
  private namesOfData: ReadonlyMap<string, string> | undefined
  private lastNumber: number

  /** `otherData` can return the data address of a picture that the file contains instead. */
  constructor(media = new DocumentMedia(), isForClipboard = false, otherData?: (id: string) => string | undefined) {
    this.media = media
    this.lastNumber = media.lastNumber
    this.isForClipboard = isForClipboard
    this.otherData = otherData
  }

  nameOf(id: string): string {
    const known = this.names.get(id)
    if (known !== undefined) return known
    const name = this.findName(id)
    this.names.set(id, name)
    return name
  }

  private findName(id: string): string {
    const other = this.otherData?.(id)
    if (other !== undefined) return this.nameOfData(other)
    const data = dataAddressOf(id)
    // Another document doesn't know the picture names of this one.
    if (this.isForClipboard) return data ?? imageAddress(id) ?? id
    if (data !== undefined) return this.nameOfData(data)
    const stored = metafiles.get(id) ?? id
    return askHost('getTemporaryPath', mediaAddressFor(imageAddress(stored) ?? '') ?? stored)
  }

  private nameOfData(data: string): string {
    this.namesOfData ??= new Map([...this.media.addressesByName].map(([name, address]) => [address, name]))
    const listed = this.namesOfData.get(data)
    if (listed !== undefined) return listed
    this.added.set(++this.lastNumber, data)
    return mediaName(this.lastNumber, data)
  }

  /** Returns the pictures for the file, by number. */
  getMedia(): ReadonlyMap<number, string> {
    return this.media.forFile(new Set(this.names.values()), this.added)
  }

  idOf(name: string): string {
    return name
  }
}
