import { platform } from '../../common/base/platform'
import type { CDocCoreFields } from '../../common/drawing/format/document-properties'
import type { FileType } from '../../common/editor/document-io/file-types'
import { writtenFileTypes } from '../../common/editor/document-io/document-codecs'
import { registerCommands, type CommandMethods } from '../../common/editor/command-table'
import type { Document } from '../document/document'
import { textsOf } from '../document/document-texts'
import { paragraphsOf } from '../blocks/container-selection'
import { getText } from '../text/paragraph/paragraph-text'
import { WordEditor } from './word-editor'

declare module '../../common/editor/event-registry' {
  interface EngineEvents {
    /** The counts of a document, which grow until `isComplete`. */
    zyl_onDocumentStatistics: [statistics: DocumentStatistics, isComplete: boolean]
  }
}

/** How much text a document holds. */
export class DocumentStatistics {
  pages = 0
  words = 0
  paragraphs = 0
  /** Without blanks. */
  symbols = 0
  symbolsWithBlanks = 0

  get_PageCount(): number {
    return this.pages
  }

  get_WordsCount(): number {
    return this.words
  }

  get_ParagraphCount(): number {
    return this.paragraphs
  }

  get_SymbolsCount(): number {
    return this.symbols
  }

  get_SymbolsWSCount(): number {
    return this.symbolsWithBlanks
  }

  add(text: string): void {
    const words = text.match(/\S+/gu)
    if (!words) return
    this.paragraphs++
    this.words += words.length
    for (const word of words) this.symbols += Array.from(word).length
    this.symbolsWithBlanks += Array.from(text.replace(/[\r\n]/g, '')).length
  }
}

/** In ms. */
const sliceLength = 10

/** List markers write themselves, and what tracked changes have taken out is gone. */
const written = { includeNumbering: false, withoutRemoved: true }

/** Counts in slices, behind input and painting. */
function countText(editor: WordEditor, document: Document): void {
  const paragraphs = textsOf(document).flatMap(paragraphsOf)
  const statistics = new DocumentStatistics()
  let next = 0
  const count = (): void => {
    // Another document has come.
    if (editor.document !== document) return
    const end = platform.elapsed() + sliceLength
    while (next < paragraphs.length && platform.elapsed() < end) {
      statistics.add(getText(paragraphs[next++]!, written))
    }
    statistics.pages = document.getPageCount()
    // Layout can take longer, and finds more pages.
    const isComplete = next >= paragraphs.length && document.flow.isFinished
    editor.raise('zyl_onDocumentStatistics', statistics, isComplete)
    if (!isComplete) platform.requestFrame(count)
  }
  platform.requestFrame(count)
}

const informationCommands = {
  /** Title, author, dates and the like. */
  zyl_getDocumentProperties: (editor: WordEditor): Readonly<CDocCoreFields> => editor.document.coreProps.props,

  /** What the document can be saved as. */
  zyl_getDownloadTypes: (): readonly FileType[] => writtenFileTypes(),

  /** Answers with `zyl_onDocumentStatistics`. */
  zyl_startStatistics(editor: WordEditor): void {
    countText(editor, editor.document)
  },
}

registerCommands(WordEditor, 'none', informationCommands)
declare module './word-editor' {
  interface WordEditor extends CommandMethods<typeof informationCommands> {}
}
