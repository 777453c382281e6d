import { makeAutoObservable } from 'mobx'

/** Statistics of the document from the engine. Numbers that aren't known yet are -1. */
interface DocumentStatistics {
  get_PageCount(): number
  get_WordsCount(): number
  get_ParagraphCount(): number
  get_SymbolsCount(): number
  get_SymbolsWSCount(): number
}

/** Properties of the document in the engine, such as title and author. */
interface DocumentProperties {
  put_Title(title: string): void
}

export class DocumentInfoStore {
  infoObj = { pageCount: 0, wordsCount: 0, paragraphCount: 0, symbolsCount: 0, symbolsWSCount: 0 }
  isLoaded = true
  /** Title and file type of the document, as given by the host. */
  dataDoc: { title?: string; fileType?: string } | undefined = undefined
  docInfo: DocumentProperties | undefined = undefined

  constructor() {
    makeAutoObservable(this, undefined, { deep: false })
  }

  setDocInfo(info: DocumentProperties | undefined): void {
    this.docInfo = info
  }

  switchIsLoaded(flag: boolean): void {
    this.isLoaded = flag
  }

  setDataDoc(document: { title?: string; fileType?: string }): void {
    this.dataDoc = document
  }

  changeTitle(title: string): void {
    this.dataDoc = { ...this.dataDoc, title }
  }

  changeCount(statistics: DocumentStatistics | undefined): void {
    if (!statistics) return
    const known = (count: number, last: number) => (count > -1 ? count : last)
    const last = this.infoObj
    this.infoObj = {
      pageCount: known(statistics.get_PageCount(), last.pageCount),
      wordsCount: known(statistics.get_WordsCount(), last.wordsCount),
      paragraphCount: known(statistics.get_ParagraphCount(), last.paragraphCount),
      symbolsCount: known(statistics.get_SymbolsCount(), last.symbolsCount),
      symbolsWSCount: known(statistics.get_SymbolsWSCount(), last.symbolsWSCount),
    }
  }
}
