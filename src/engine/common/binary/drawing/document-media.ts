/**
 * The pictures whose data stands in a document, each under a number: drawings name them "image1.png". What no drawing
 * shows any more is left out of the next file, but never what a part names that nobody here can read.
 */
export class DocumentMedia {
  private readonly addresses = new Map<number, string>()
  private known: ReadonlyMap<string, string> | undefined
  /** The names that drawings had when the document was read. */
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

  /** What the next file has. `used` are the names in its drawings, `added` the pictures that came since the last one. */
  forFile(used: ReadonlySet<string>, added: ReadonlyMap<number, string>): ReadonlyMap<number, string> {
    const kept = [...this.addresses].filter(([number, address]) => {
      const name = mediaName(number, address)
      return used.has(name) || !this.named.has(name)
    })
    return new Map([...kept, ...added])
  }
}

/** Only data needs a name of its own: other pictures have that of their file. */
export function mediaName(number: number, address: string): string {
  const kind = /^data:image\/([a-z\d]+)/i.exec(address)?.[1]?.toLowerCase()
  return kind === undefined ? address : `image${number}.${kind === 'jpeg' ? 'jpg' : kind}`
}
