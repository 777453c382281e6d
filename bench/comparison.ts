/*
 * Measures how long it takes to compare two versions of a long report, for four amounts of change.
 * Each round resets the engine, makes both versions as binary files, opens the first in an editor
 * and reads the second beside it. The comparison then runs as an action of the first document.
 * Reading the second file is timed too, and serves as the yardstick for the comparison.
 */
import { installTestFonts } from '../test/fonts'
import { resetEngine } from '../src/engine/common/base/reset-engine'
import { readDocyFile } from '../src/engine/common/binary/word/docy-file-reader'
import { writeDocyFile } from '../src/engine/common/binary/word/docy-file-writer'
import { fillReport } from '../src/editor91/debug/sample-files/report'
import { completeOptions } from '../src/engine/word/comparison/comparison-options'
import { CDocumentComparator } from '../src/engine/word/comparison/document-comparator'
import { outsideDocument, readSecondDocument } from '../src/engine/word/comparison/second-document'
import { Document } from '../src/engine/word/document/document'
import { DocumentAction } from '../src/engine/word/document/document-dfh'
import { hasRevisions, reviewAllTexts } from '../src/engine/word/document/revision-commands'
import '../src/engine/word/editor/registrations'
import { WordEditor } from '../src/engine/word/editor/word-editor'
import { runsOf } from '../src/engine/word/text/paragraph/paragraph-content'
import { textElements } from '../src/engine/word/text/run/run-content'

installTestFonts('gg')

const pages = 1000

/**
 * Returns the file of a report. `change` receives each text with the index of its paragraph, and returns the new text.
 */
function payloadWith(change: (text: string, index: number) => string): Uint8Array {
  return outsideDocument(() => {
    const document = new Document()
    fillReport(document, pages)
    for (const [index, paragraph] of document.paragraphs.entries()) {
      for (const run of runsOf(paragraph)) {
        // The run with the end mark of the paragraph stays as it is, because taking out all its
        // elements would remove the mark.
        if (run.holdsEndMark()) continue
        // An element without a code point counts as code point 0, so the text has one character
        // for each element.
        const text = run.elements.map(({ codePoint = 0 }) => String.fromCodePoint(codePoint)).join('')
        const next = change(text, index)
        // Runs whose text stays the same aren't touched. With an unchanged text everywhere, the
        // file is that of the report as it was filled.
        if (next === text) continue
        run.takeOut(0, run.elements.length)
        run.putIn(0, textElements(next))
      }
    }
    return writeDocyFile(document)
  })
}

/**
 * The pattern has no global flag, so only the first word with a space on both sides changes: "The
 * harbour was quiet" becomes "The changed was quiet".
 */
const replaceWord = (text: string): string => text.replace(/ \w+ /, ' changed ')
/**
 * `Array.from` splits by code points, so characters outside the basic plane aren't torn into
 * halves.
 */
const reversed = (text: string): string => Array.from(text).reverse().join('')

for (const [what, change] of [
  ['nothing', text => text],
  ['a word in every tenth paragraph', (text, index) => (index % 10 === 0 ? replaceWord(text) : text)],
  ['a word in each paragraph', replaceWord],
  ['everything', (text, index) => reversed(text) + index],
] satisfies readonly (readonly [string, (text: string, index: number) => string])[]) {
  resetEngine()
  // Both files are made before the editor exists, and outside the timed parts.
  const [first, payload] = [payloadWith(text => text), payloadWith(change)]
  const { document } = new WordEditor()
  readDocyFile(first, document)
  globalThis.gc?.()
  const start = performance.now()
  const second = readSecondDocument(payload)!
  const read = performance.now() - start
  // Revisions in the second document are accepted between the two timed parts, so this work counts
  // for neither.
  if (hasRevisions(second)) outsideDocument(() => reviewAllTexts(second, 'accept'))
  let compared = 0
  document.runAction(DocumentAction.Compare, () => {
    // The clock starts inside the action, so what the action does before and after the comparison
    // isn't counted.
    const from = performance.now()
    new CDocumentComparator(document, second, completeOptions()).compare()
    compared = performance.now() - from
  })
  console.log(
    `${pages} pages, ${what} changed:`.padEnd(60),
    `${Math.round(read)} ms to read, ${Math.round(compared)} ms to compare, ${(compared / read).toFixed(1)} times`,
  )
}
