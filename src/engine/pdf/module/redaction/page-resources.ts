import { type PDFContext, PDFDict, PDFName, type PDFObject, PDFRef, PDFStream } from '@cantoo/pdf-lib'
import type { Matrix2D } from '../../../common/graphics/matrix-2d'
import { isDictionary } from '../annotation-values'
import { tokensOf } from './content-tokens'
import { movePattern } from './resource-copies'

const key = (name: string): PDFName => PDFName.of(name)

export type ResourceKind = 'Font' | 'ExtGState' | 'ColorSpace' | 'Pattern' | 'Shading' | 'XObject' | 'Properties'

/** The content of a page, or of a form that has become a part of it. */
export interface ContentSource {
  readonly resources: PDFDict
  /** From the space in which it begins to the page's own. */
  readonly place: Readonly<Matrix2D>
  /** Those that it stands in. */
  readonly forms: readonly PDFStream[]
  /** What it names, and how that is called now. */
  readonly names: Map<string, string>
}

/** Fonts, pictures and whatever else a content names, each under a name that means nothing else on the page. */
export class PageResources {
  readonly dictionary: PDFDict
  /** All that the contents name, as the file lists it. */
  readonly named = new Set<PDFObject>()
  private readonly context: PDFContext
  private count = 0

  constructor(context: PDFContext) {
    this.context = context
    this.dictionary = context.obj({})
  }

  /** Answers the name, as contents write it. */
  add(kind: ResourceKind, entry: PDFObject): string {
    const name = `Own${++this.count}`
    // The module forgets what is no object of its own.
    this.listOf(kind).set(key(name), entry instanceof PDFRef ? entry : this.context.register(entry))
    return `/${name}`
  }

  /** `name` is what `add` has answered. */
  lookup(kind: ResourceKind, name: string): PDFObject | undefined {
    return this.listOf(kind).lookup(key(name.slice(1)))
  }

  /** What a content calls so. */
  find(kind: ResourceKind, name: string, source: ContentSource): PDFObject | undefined {
    return this.context.lookup(this.entryOf(kind, name, source))
  }

  /** How that is called now. The name itself for what is none of the resources, such as a colour space that all readers know. */
  nameOf(kind: ResourceKind, name: string, source: ContentSource): string {
    const known = source.names.get(kind + name)
    if (known !== undefined) return known
    const entry = this.entryOf(kind, name, source)
    const pattern = kind === 'Pattern' ? this.context.lookup(entry) : undefined
    const isMoved = pattern instanceof PDFDict || pattern instanceof PDFStream
    const own = isMoved ? movePattern(this.context, pattern, source.place) : entry
    const now = own ? this.add(kind, own) : name
    source.names.set(kind + name, now)
    return now
  }

  private entryOf(kind: ResourceKind, name: string, { resources }: ContentSource): PDFObject | undefined {
    const list = resources.lookup(key(kind))
    const entry = isDictionary(list) ? list.get(key(name.slice(1))) : undefined
    if (entry) this.named.add(entry)
    return entry
  }

  /** Programs look for them by themselves: they say what is meant by the colours of devices. */
  keepDefaultColors(resources: PDFDict): void {
    const spaces = resources.lookup(key('ColorSpace'))
    for (const name of ['DefaultGray', 'DefaultRGB', 'DefaultCMYK'].map(key)) {
      const space = isDictionary(spaces) ? spaces.get(name) : undefined
      if (space) this.listOf('ColorSpace').set(name, space)
    }
  }

  private listOf(kind: ResourceKind): PDFDict {
    const known = this.dictionary.lookup(key(kind))
    if (isDictionary(known)) return known
    const list: PDFDict = this.context.obj({})
    this.dictionary.set(key(kind), list)
    return list
  }

  /** What this content names, and nothing else. */
  usedBy(content: string): PDFDict {
    const names = new Set(Array.from(tokensOf(content)).filter(text => text.startsWith('/')))
    const used: PDFDict = this.context.obj({})
    for (const [kind, list] of this.dictionary.entries()) {
      const own: PDFDict = this.context.obj({})
      for (const [name, entry] of (list as PDFDict).entries()) {
        if (!names.has(name.toString())) continue
        // The module remembers where it has met a pattern first, and shows it there everywhere.
        const copy = kind === key('Pattern') && this.context.lookup(entry)?.clone(this.context)
        own.set(name, copy ? this.context.register(copy) : entry)
      }
      used.set(kind, own)
    }
    return used
  }
}
