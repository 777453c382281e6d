/** Measures opening and saving text documents, with a million characters in 20,000 paragraphs and a few formats. */
import { readDocyFile } from '../src/engine/common/binary/word/docy-file-reader'
import { writeDocyFile } from '../src/engine/common/binary/word/docy-file-writer'
import { runWithoutHistory } from '../src/engine/common/base/history/run-without-history'
import { objectRegistry } from '../src/engine/common/base/object-registry'
import { Document } from '../src/engine/word/document/document'
import { createTextRun } from '../src/engine/word/text/fields/field-result'
import { CParagraphProps, Jc } from '../src/engine/word/text/props/paragraph-props'
import { CRunProps } from '../src/engine/word/text/props/run-props'
import { measureResult } from './support/measure'

const paragraphs = 20_000
const text = 'Fifty letters and spaces make a short line of text'

const newDocument = () => objectRegistry.whileLoading(() => new Document())

const document = newDocument()
runWithoutHistory(() => {
  // The paragraphs share two paragraph records and three run records, which gives six combinations
  // in turn. Paragraph 3, for example, is centred (3 % 2 = 1) and has the plain run format (3 % 3
  // = 0).
  const runFormats = [{}, { Bold: true }, { FontSize: 14 }].map(look => new CRunProps(look).share())
  const formats = [Jc.Left, Jc.Center].map(alignment => new CParagraphProps({ Jc: alignment }).share())
  const elements = Array.from({ length: paragraphs }, (_, i) => {
    const paragraph = document.createParagraph()
    paragraph.pr = formats[i % formats.length]!
    paragraph.fill([createTextRun(text, runFormats[i % runFormats.length])])
    return paragraph
  })
  document.takeOut(0, 1)
  document.putIn(0, elements)
})

const bytes = measureResult('a million characters written', () => writeDocyFile(document))
// The reader gets a new document in each call, so the paragraphs of one call don't pile up on
// those of another. The bytes come from the last of eight writes.
measureResult('a million characters read', () => readDocyFile(bytes, newDocument()))
// Base64 spends four characters on three bytes, hence 0.75. A file of 2,000,000 characters would
// print 1.50, as the text has 20,000 × 50 characters.
console.log(`${((bytes.length * 0.75) / (paragraphs * text.length)).toFixed(2)} bytes a character before base64`)
