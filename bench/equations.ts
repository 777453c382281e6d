import { installTestFonts } from '../test/fonts'
import { History, useHistory } from '../src/engine/common/base/history/history'
import { runWithoutHistory } from '../src/engine/common/base/history/run-without-history'
import { ActionDescription } from '../src/engine/common/base/history/zyl-dfh'
import { moveCursorToElement } from '../src/engine/word/blocks/container-cursor'
import { enterText } from '../src/engine/word/blocks/container-typing'
import { Document } from '../src/engine/word/document/document'
import { finishLayout } from '../src/engine/word/layout/layout-slices'
import { layOutChanges } from '../src/engine/word/layout/relayout'
import { equationOf } from '../src/engine/word/math/math.test-model'
import { createTextRun } from '../src/engine/word/text/fields/field-result'
import { isParagraph } from '../src/engine/word/text/layout/paragraph-spacing'
import { moveCursorTo } from '../src/engine/word/text/paragraph/content-correction'
import { runsOf } from '../src/engine/word/text/paragraph/paragraph-content'
import { noRunProps } from '../src/engine/word/text/run/recorded-run-props'

installTestFonts('gg')

/** The median, in ms: fonts and the collector disturb single steps. */
function measure(what: string, step: () => void, count = 100): void {
  const times = Array.from({ length: count }, () => {
    const start = performance.now()
    step()
    return performance.now() - start
  })
  console.log(
    what.padEnd(52),
    `${times
      .sort((a, b) => a - b)
      [count >> 1]!.toFixed(2)
      .padStart(8)} ms`,
  )
}

const sentence = 'The harbour was quiet in the morning, and the boats lay side by side. '

/** A document of paragraphs, each with an equation behind its text if there is one. */
function openDocument(count: number, notation: string): Document {
  const document = new Document()
  runWithoutHistory(() => {
    const paragraphs = Array.from({ length: count }, () => {
      const paragraph = document.createParagraph()
      const text = [createTextRun(sentence.repeat(5), noRunProps)]
      paragraph.fill(notation === '' ? text : [...text, equationOf(notation), createTextRun(' and on.', noRunProps)])
      return paragraph
    })
    document.takeOut(0, document.content.length)
    document.putIn(0, paragraphs)
  })
  return document
}

function typeInto(document: Document, what: string): void {
  const history = useHistory(new History())
  measure(what, () => {
    history.runAction(ActionDescription.TypeText, () => enterText(document, 'x'))
    layOutChanges(document)
  })
}

for (const [name, notation] of [
  ['without equations', ''],
  ['with 500 equations', 'x={a+b;2c}+d'],
] as const) {
  const document = openDocument(500, notation)
  measure(`a report ${name} is laid out`, () => finishLayout(document), 1)
  const paragraph = document.content[20]
  if (!isParagraph(paragraph)) continue
  moveCursorToElement(document, paragraph, 'start')
  typeInto(document, `a letter typed into a report ${name}`)
}

for (const count of [10, 1000]) {
  const document = openDocument(1, `y={a;b}${'+{a+b;2c}'.repeat(count)}`)
  finishLayout(document)
  const paragraph = document.content[0]
  if (!isParagraph(paragraph)) continue
  moveCursorToElement(document, paragraph, 'start')
  const run = [...runsOf(paragraph)].find(({ math }) => math)
  if (run) moveCursorTo(paragraph, { run, position: 1 })
  typeInto(document, `a letter typed into an equation of ${count} objects`)
}
