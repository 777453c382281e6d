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
    return (this.known ??= new Map([...this.addresses].map(([number, address]) => [nameOf(number, address), address])))
  }

  add(number: number, address: string): void {
    this.addresses.set(number, address)
    this.known = undefined
  }

  setNamed(names: ReadonlySet<string>): void {
    this.named = names
  }

  /** What the next file has, by number. `used` and `added` are those of its drawings. */
  forFile(used: ReadonlySet<string>, added: ReadonlyMap<string, string>): ReadonlyMap<number, string> {
    const kept = [...this.addresses].filter(([number, address]) => {
      const name = nameOf(number, address)
      return used.has(name) || !this.named.has(name)
    })
    return new Map([...kept, ...[...added].map(([name, address]) => [mediaNumber(name), address] as const)])
  }
}

/** Only data needs a name of its own: other pictures have that of their file. */
function nameOf(number: number, address: string): string {
  const kind = /^data:image\/([a-z\d]+)/i.exec(address)?.[1]?.toLowerCase()
  return mediaName(number, kind === undefined ? '' : `.${kind === 'jpeg' ? 'jpg' : kind}`)
}

export function mediaName(number: number, ending: string): string {
  return `image${number}${ending}`
}

/** 0 for other names. */
export function mediaNumber(name: string): number {
  return Number(/^image(\d+)(?=\.|$)/.exec(name)?.[1] ?? 0)
}
