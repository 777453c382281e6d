import { type PDFContext, PDFDict, PDFName, type PDFObject, PDFRef, PDFStream } from '@cantoo/pdf-lib'
import type { Matrix2D } from '../../../common/graphics/matrix-2d'
import { isDictionary } from '../annotation-values'
import { tokensOf } from './content-tokens'
import { movePattern } from './resource-copies'

const key = (name: string): PDFName => PDFName.of(name)

export type ResourceKind = 'Font' | 'ExtGState' | 'ColorSpace' | 'Pattern' | 'Shading' | 'XObject' | 'Properties'

/** The content of a page, or of a form that has become part of one. */
export interface ContentSource {
  readonly resources: PDFDict
  /** Transforms the initial coordinates of the content to those of the page. */
  readonly transform: Readonly<Matrix2D>
  /** Forms that contain this content, from the outermost to the innermost. */
  readonly forms: readonly PDFStream[]
  /** New names of resources, by their type and old name. */
  readonly names: Map<string, string>
}

/** Collects the fonts, pictures and other resources of all contents on a page, and gives each a unique name. */
export class PageResources {
  readonly dictionary: PDFDict
  /** Resources that the contents use, as the file lists them. */
  readonly named = new Set<PDFObject>()
  private readonly context: PDFContext
  private count = 0

  constructor(context: PDFContext) {
    this.context = context
    this.dictionary = context.obj({})
  }

  /** Adds a resource and returns its new name as it is written in contents: "/Own1". */
  add(kind: ResourceKind, entry: PDFObject): string {
    const name = `Own${++this.count}`
    // The module loses resources that aren't separate objects.
    this.listOf(kind).set(key(name), entry instanceof PDFRef ? entry : this.context.register(entry))
    return `/${name}`
  }

  /** Returns a resource by the name that `add` returned, or undefined if there is none. */
  lookup(kind: ResourceKind, name: string): PDFObject | undefined {
    return this.listOf(kind).lookup(key(name.slice(1)))
  }

  /** Returns the resource that a content calls `name`, or undefined if there is none. */
  find(kind: ResourceKind, name: string, source: ContentSource): PDFObject | undefined {
    return this.context.lookup(this.entryOf(kind, name, source))
  }

  /**
   * Returns the new name of a resource. Returns `name` itself if it isn't in the resources, such as a standard colour
   * space.
   */
  nameOf(kind: ResourceKind, name: string, source: ContentSource): string {
    const known = source.names.get(kind + name)
    if (known !== undefined) return known
    const entry = this.entryOf(kind, name, source)
    const pattern = kind === 'Pattern' ? this.context.lookup(entry) : undefined
    const isMoved = pattern instanceof PDFDict || pattern instanceof PDFStream
    const resource = isMoved ? movePattern(this.context, pattern, source.transform) : entry
    const now = resource ? this.add(kind, resource) : name
    source.names.set(kind + name, now)
    return now
  }

  private entryOf(kind: ResourceKind, name: string, { resources }: ContentSource): PDFObject | undefined {
    const list = resources.lookup(key(kind))
    const entry = isDictionary(list) ? list.get(key(name.slice(1))) : undefined
    if (entry) this.named.add(entry)
    return entry
  }

  /**
   * Copies the default colour spaces, which define the meaning of device colours. Their names must stay, because other
   * programs look for them.
   */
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

  /** Returns only those resources that the content uses. */
  usedBy(content: string): PDFDict {
    const names = new Set(Array.from(tokensOf(content)).filter(text => text.startsWith('/')))
    const used: PDFDict = this.context.obj({})
    for (const [kind, list] of this.dictionary.entries()) {
      const usedEntries: PDFDict = this.context.obj({})
      for (const [name, entry] of (list as PDFDict).entries()) {
        if (!names.has(name.toString())) continue
        // The module remembers where a pattern was used first, and draws it in that position everywhere. So each
        // content gets a copy.
        const copy = kind === key('Pattern') && this.context.lookup(entry)?.clone(this.context)
        usedEntries.set(name, copy ? this.context.register(copy) : entry)
      }
      used.set(kind, usedEntries)
    }
    return used
  }
}
