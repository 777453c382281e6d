import { PDFArray, type PDFDocument, PDFName, PDFRef } from '@cantoo/pdf-lib'
import { isDictionary, nameOf, textOf } from './annotation-values'

const key = (name: string): PDFName => PDFName.of(name)
const deepestLevel = 32

/** Where the links and the outline of a file lead: they give a place, or the name of one. */
export class Destinations {
  private readonly raw: PDFDocument
  private known: ReadonlyMap<string, unknown> | undefined = undefined

  constructor(raw: PDFDocument) {
    this.raw = raw
  }

  /** The page to which a link or an entry of the outline leads. */
  pageOf(link: unknown): PDFRef | undefined {
    const page = this.findPlace(link)?.place?.get(0)
    return page instanceof PDFRef ? page : undefined
  }

  /** The link gives its place itself from now on: other files don't know the name. */
  spellOut(link: unknown): void {
    const { holder, row, place } = this.findPlace(link) ?? {}
    if (holder && row && place) holder.set(row, place)
  }

  /** Where the link has its place, and what is there. */
  private findPlace(link: unknown) {
    if (!isDictionary(link)) return undefined
    const action = link.lookup(key('A'))
    const [holder, row] = isDictionary(action) && !link.has(key('Dest')) ? [action, key('D')] : [link, key('Dest')]
    const given = holder.lookup(row)
    const name = nameOf(given) ?? textOf(given)
    const found = name === undefined ? given : this.named.get(name)
    const place = isDictionary(found) ? found.lookup(key('D')) : found
    return { holder, row, place: place instanceof PDFArray ? place : undefined }
  }

  private get named(): ReadonlyMap<string, unknown> {
    return (this.known ??= this.readNames())
  }

  /** Old files have a plain list of them, others a tree. */
  private readNames(): ReadonlyMap<string, unknown> {
    const { catalog } = this.raw
    const named = new Map<string, unknown>()
    const list = catalog.lookup(key('Dests'))
    for (const name of isDictionary(list) ? list.keys() : []) {
      named.set(name.decodeText(), isDictionary(list) && list.lookup(name))
    }
    const visit = (node: unknown, depth: number): void => {
      if (!isDictionary(node) || depth > deepestLevel) return
      const [own, kids] = [node.lookup(key('Names')), node.lookup(key('Kids'))]
      for (let index = 0; own instanceof PDFArray && index + 1 < own.size(); index += 2) {
        named.set(textOf(own.lookup(index)) ?? '', own.lookup(index + 1))
      }
      for (let index = 0; kids instanceof PDFArray && index < kids.size(); index++) visit(kids.lookup(index), depth + 1)
    }
    const names = catalog.lookup(key('Names'))
    if (isDictionary(names)) visit(names.lookup(key('Dests')), 0)
    return named
  }
}
