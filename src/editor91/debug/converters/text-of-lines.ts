/*
 * Builds a text document in memory, one paragraph per line, and returns it as the bytes of a file.
 * All of this runs as if a document were loading and without a history, so creating it leaves no
 * steps to undo.
 */
import { runWithoutHistory } from '../../../engine/common/base/history/run-without-history'
import { objectRegistry } from '../../../engine/common/base/object-registry'
import { writeDocyFile } from '../../../engine/common/binary/word/docy-file-writer'
import { Document } from '../../../engine/word/document/document'
import { createTextRun } from '../../../engine/word/text/fields/field-result'
import { correctContent } from '../../../engine/word/text/paragraph/content-correction'

/** Creates a text document with a paragraph for each line. Without lines, the document is empty. */
export function textOfLines(lines: readonly string[] = ['']): Uint8Array {
  return objectRegistry.whileLoading(() =>
    runWithoutHistory(() => {
      const document = new Document()
      const paragraphs = lines.map(line => {
        const paragraph = document.createParagraph()
        paragraph.fill([createTextRun(line)])
        correctContent(paragraph)
        return paragraph
      })
      // The content that a new document starts with is taken out first, so that two lines give
      // exactly two paragraphs.
      document.takeOut(0, document.content.length)
      document.putIn(0, paragraphs)
      return writeDocyFile(document)
    }),
  )
}
