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
    /** Called with the counts of a document, which grow until `isComplete`. */
    zyl_onDocumentStatistics: [statistics: DocumentStatistics, isComplete: boolean]
  }
}

/** Letters and signs of Chinese and Japanese. */
const unspaced = String.raw`\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}、-〿・ーｰ！-／：-＠［-｀｛-･`
/** Matches a word. Each letter or sign of Chinese and Japanese counts as one, because there are no blanks between words. */
const wordPattern = new RegExp(String.raw`[${unspaced}]\p{M}*|[^\s${unspaced}]+`, 'gu')

/** Numbers of pages, paragraphs, words and characters in a document. */
export class DocumentStatistics {
  pages = 0
  words = 0
  paragraphs = 0
  /** Number of characters without white space. */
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
    const words = text.match(wordPattern)
    if (!words) return
    this.paragraphs++
    this.words += words.length
    for (const word of words) this.symbols += Array.from(word).length
    this.symbolsWithBlanks += Array.from(text.replace(/[\r\n]/g, '')).length
  }
}

/** Longest time that one slice of counting takes, in ms. */
const sliceLength = 10

/** Leaves out list markers, which nobody has typed. */
const written = { includeNumbering: false }

/** Counts the text in slices, so that input and painting aren't delayed. */
function countText(editor: WordEditor, document: Document): void {
  const paragraphs = textsOf(document).flatMap(paragraphsOf)
  const statistics = new DocumentStatistics()
  let next = 0
  const count = (): void => {
    // Another document has been opened.
    if (editor.document !== document) return
    const end = platform.elapsed() + sliceLength
    while (next < paragraphs.length && platform.elapsed() < end) {
      statistics.add(getText(paragraphs[next++]!, written))
    }
    statistics.pages = document.getPageCount()
    // Layout can take longer than counting and add more pages.
    const isComplete = next >= paragraphs.length && document.flow.isFinished
    editor.raise('zyl_onDocumentStatistics', statistics, isComplete)
    if (!isComplete) platform.requestFrame(count)
  }
  platform.requestFrame(count)
}

const informationCommands = {
  /** Returns the title, the author, dates and similar properties. */
  zyl_getDocumentProperties: (editor: WordEditor): Readonly<CDocCoreFields> => editor.document.coreProps.props,

  /** Returns the file types in which the document can be saved. */
  zyl_getDownloadTypes: (): readonly FileType[] => writtenFileTypes(),

  /** Starts counting the text of the document. `zyl_onDocumentStatistics` reports the results. */
  zyl_startStatistics(editor: WordEditor): void {
    countText(editor, editor.document)
  },
}

registerCommands(WordEditor, 'none', informationCommands)
declare module './word-editor' {
  interface WordEditor extends CommandMethods<typeof informationCommands> {}
}
