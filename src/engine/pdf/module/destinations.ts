import { PDFArray, type PDFDocument, PDFName, PDFRef } from '@cantoo/pdf-lib'
import { isDictionary, asName, asText } from './annotation-values'
import { namedEntries } from './name-tree'

const key = (name: string): PDFName => PDFName.of(name)

/** Resolves the destinations of links and outline entries, which contain either the destination itself or its name. */
export class Destinations {
  private readonly raw: PDFDocument
  private known: ReadonlyMap<string, unknown> | undefined = undefined

  constructor(raw: PDFDocument) {
    this.raw = raw
  }

  /** Returns the page that a link or an outline entry leads to, or undefined if it leads to none. */
  pageOf(link: unknown): PDFRef | undefined {
    const page = this.findDestination(link)?.destination?.get(0)
    return page instanceof PDFRef ? page : undefined
  }

  /** Replaces the destination name in a link with the destination itself, because other files don't know the name. */
  spellOut(link: unknown): void {
    const { holder, row, destination } = this.findDestination(link) ?? {}
    if (holder && row && destination) holder.set(row, destination)
  }

  /** Names of all named destinations. */
  get names(): readonly string[] {
    return [...this.named.keys()]
  }

  /** Removes the names of all destinations. `links` keep their destinations. */
  forgetNames(links: Iterable<unknown>): void {
    for (const link of links) this.spellOut(link)
    const { catalog } = this.raw
    const names = catalog.lookup(key('Names'))
    for (const holder of [catalog, names]) if (isDictionary(holder)) holder.delete(key('Dests'))
    this.known = undefined
  }

  /** Returns the destination of a link, with the dictionary and key that hold it. */
  private findDestination(link: unknown) {
    if (!isDictionary(link)) return undefined
    const action = link.lookup(key('A'))
    const [holder, row] = isDictionary(action) && !link.has(key('Dest')) ? [action, key('D')] : [link, key('Dest')]
    const entry = holder.lookup(row)
    const name = asName(entry) ?? asText(entry)
    const found = name === undefined ? entry : this.named.get(name)
    const destination = isDictionary(found) ? found.lookup(key('D')) : found
    return { holder, row, destination: destination instanceof PDFArray ? destination : undefined }
  }

  private get named(): ReadonlyMap<string, unknown> {
    return (this.known ??= this.readNames())
  }

  /** Reads all named destinations. Old files have a plain dictionary of them, others a name tree. */
  private readNames(): ReadonlyMap<string, unknown> {
    const { catalog, context } = this.raw
    const named = new Map<string, unknown>()
    const list = catalog.lookup(key('Dests'))
    for (const name of isDictionary(list) ? list.keys() : []) {
      named.set(name.decodeText(), isDictionary(list) && list.lookup(name))
    }
    const names = catalog.lookup(key('Names'))
    for (const [name, entry] of isDictionary(names) ? namedEntries(names.lookup(key('Dests'))) : []) {
      named.set(asText(context.lookup(name)) ?? '', context.lookup(entry))
    }
    return named
  }
}
