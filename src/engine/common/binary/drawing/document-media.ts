/**
 * Pictures whose data is stored in the document, each with a number. Drawings refer to them by names such as
 * "image1.png". A picture that no drawing shows any more is left out of the next file, unless an unreadable part of the
 * document may refer to it.
 */
export class DocumentMedia {
  private readonly addresses = new Map<number, string>()
  private known: ReadonlyMap<string, string> | undefined
  /** Picture names that drawings used when the document was read. */
  private named: ReadonlySet<string> = new Set()

  get addressesByName(): ReadonlyMap<string, string> {
    return (this.known ??= new Map(
      [...this.addresses].map(([number, address]) => [mediaName(number, address), address]),
    ))
  }

  get lastNumber(): number {
    return Math.max(0, ...this.addresses.keys())
  }

  add(number: number, address: string): void {
    this.addresses.set(number, address)
    this.known = undefined
  }

  setNamed(names: ReadonlySet<string>): void {
    this.named = names
  }

  /**
   * Returns the pictures for the next file. `used` are the names in its drawings, `added` the pictures that are new
   * since the last file.
   */
  forFile(used: ReadonlySet<string>, added: ReadonlyMap<number, string>): ReadonlyMap<number, string> {
    const keptAddresses = [...this.addresses].filter(([number, address]) => {
      const name = mediaName(number, address)
      return used.has(name) || !this.named.has(name)
    })
    return new Map([...keptAddresses, ...added])
  }
}

/**
 * Returns the name of a picture in files, such as "image1.png" for a data address. Other pictures are named by their
 * address.
 */
export function mediaName(number: number, address: string): string {
  const kind = /^data:image\/([a-z\d]+)/i.exec(address)?.[1]?.toLowerCase()
  return kind === undefined ? address : `image${number}.${kind === 'jpeg' ? 'jpg' : kind}`
}

const mediaOfDocuments = new WeakMap<object, DocumentMedia>()

/** Returns the pictures whose data is stored in the file of a text document or workbook. */
export function mediaOf(document: object): DocumentMedia {
  let media = mediaOfDocuments.get(document)
  if (!media) mediaOfDocuments.set(document, (media = new DocumentMedia()))
  return media
}
