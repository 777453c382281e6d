/** Measures reading a text of a thousand pages from its file. */
import { runWithoutHistory } from '../../src/engine/common/base/history/run-without-history'
import { objectRegistry } from '../../src/engine/common/base/object-registry'
import { readDocyFile } from '../../src/engine/common/binary/word/docy-file-reader'
import { writeDocyFile } from '../../src/engine/common/binary/word/docy-file-writer'
import { Document } from '../../src/engine/word/document/document'
import { createTextRun } from '../../src/engine/word/text/fields/field-result'
import { type Figures, fixedWork, timeOf } from './figures'

/**
 * Each paragraph repeats the sentence of 70 characters four times, so the text has 12,000 * 280 =
 * 3.36 million characters.
 */
const paragraphCount = 12_000
const sentence = 'The harbour was quiet in the morning, and the boats lay side by side. '

export function measureOwnTexts(): Figures {
  const newDocument = (): Document => objectRegistry.whileLoading(() => new Document())
  const document = newDocument()
  runWithoutHistory(() => {
    const paragraphs = Array.from({ length: paragraphCount }, () => {
      const paragraph = document.createParagraph()
      paragraph.fill([createTextRun(sentence.repeat(4))])
      return paragraph
    })
    // Takes out the element at index 0 before the paragraphs are put in at the same place.
    document.takeOut(0, 1)
    document.putIn(0, paragraphs)
  })
  const bytes = writeDocyFile(document)
  // This first reading warms up the code and is not timed. Both readings get a new document, so
  // the second one does not meet the contents of the first.
  readDocyFile(bytes, newDocument())
  const read = timeOf(() => readDocyFile(bytes, newDocument()))
  return { read, fixedWork: timeOf(fixedWork) }
}
