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
  pageOf(holder: unknown): PDFRef | undefined {
    if (!isDictionary(holder)) return undefined
    const action = holder.lookup(key('A'))
    const place = holder.lookup(key('Dest')) ?? (isDictionary(action) ? action.lookup(key('D')) : undefined)
    const name = nameOf(place) ?? textOf(place)
    const found = name === undefined ? place : this.named.get(name)
    const list = isDictionary(found) ? found.lookup(key('D')) : found
    const page = list instanceof PDFArray ? list.get(0) : undefined
    return page instanceof PDFRef ? page : undefined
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
