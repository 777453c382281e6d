/** Measures equations in text documents: layout, typing, drawing and opening. */
import { createCanvas } from '@napi-rs/canvas'
import { knownFormulas } from '../src/editor91/debug/sample-files/formulas'
import { installTestFonts } from '../test/fonts'
import { loadEquations } from '../src/engine/common/binary/math/equation-forms'
import { readDocyFile } from '../src/engine/common/binary/word/docy-file-reader'
import { writeDocyFile } from '../src/engine/common/binary/word/docy-file-writer'
import { resetEngine } from '../src/engine/common/base/reset-engine'
import { History, useHistory } from '../src/engine/common/base/history/history'
import { runWithoutHistory } from '../src/engine/common/base/history/run-without-history'
import { ActionDescription } from '../src/engine/common/base/history/zyl-dfh'
import { CanvasGraphics } from '../src/engine/common/graphics/canvas-graphics'
import { moveCursorToElement } from '../src/engine/word/blocks/container-cursor'
import { typeTextIn } from '../src/engine/word/blocks/container-typing'
import { Document } from '../src/engine/word/document/document'
import { finishLayout } from '../src/engine/word/layout/layout-slices'
import { drawDocumentPage } from '../src/engine/word/layout/page-drawing'
import { layOutChanges } from '../src/engine/word/layout/relayout'
import { createTextRun } from '../src/engine/word/text/fields/field-result'
import { createEquation, type CEquation } from '../src/engine/word/math/all-math'
import { MathKind } from '../src/engine/word/math/math-kinds'
import { buildMathObject } from '../src/engine/word/math/objects/math-object'
import { createMathSlot } from '../src/engine/word/math/slot/math-slot'
import { parseLatexMath } from '../src/engine/word/math/text-forms/latex-parser'
import { parseUnicodeMath } from '../src/engine/word/math/text-forms/unicode-parser'
import { createMathRun } from '../src/engine/word/math/text/math-run-props'
import type { ParagraphItem } from '../src/engine/word/text/item-contract'
import { isParagraph } from '../src/engine/word/text/layout/paragraph-spacing'
import { moveCursorTo } from '../src/engine/word/text/paragraph/content-correction'
import { runsOf } from '../src/engine/word/text/paragraph/paragraph-content'
import { addText } from '../src/engine/word/text/run/run-content'
import { noRunProps } from '../src/engine/word/text/run/recorded-run-props'
import { measure } from './support/measure'

installTestFonts('gg')

const sentence = 'The harbour was quiet in the morning, and the boats lay side by side. '

/** Returns a document of `count` paragraphs. `itemsOf` returns the content of the paragraph with the given index. */
function openDocument(count: number, itemsOf: (index: number) => readonly ParagraphItem[]): Document {
  const document = new Document()
  // The document is filled outside the history, so building it leaves nothing to undo.
  runWithoutHistory(() => {
    const paragraphs = Array.from({ length: count }, (_, index) => {
      const paragraph = document.createParagraph()
      paragraph.fill(itemsOf(index))
      return paragraph
    })
    // A new document can bring content of its own. It is taken out first, so that exactly `count`
    // paragraphs remain and the indexes used below are right.
    document.takeOut(0, document.content.length)
    document.putIn(0, paragraphs)
  })
  return document
}

const plain = (text: string): ParagraphItem => createTextRun(text, noRunProps)
/**
 * Text within an equation needs a math run; `plain` makes the ordinary run for text around it.
 */
const letter = (text: string) => {
  const run = createMathRun()
  addText(run, text)
  return run
}

/** Returns a row that repeats "a+" and a fraction `count` times. */
function rowOfFractions(count: number) {
  // A function and not a shared object, because each place in the row needs a fraction of its own.
  const fractionOf = () =>
    buildMathObject(MathKind.Fraction, {
      slots: ['a+b', '2c'].map(text => createMathSlot().fill([letter(text)])),
    })
  // Each step gives a pair, and `flat` joins the pairs: a count of 2 makes "a+", fraction, "a+",
  // fraction.
  return createMathSlot().fill(Array.from({ length: count }, () => [letter('a+'), fractionOf()]).flat())
}

/**
 * Starts again at the first formula when the index passes the end of the list, and creates a new
 * equation on every call.
 */
const formula = (index: number): CEquation => knownFormulas[index % knownFormulas.length]!.create()

function typeInto(document: Document, what: string): void {
  // Each measurement gets a fresh history, so the undo steps of earlier documents don't weigh on
  // it.
  const history = useHistory(new History())
  measure(what, () => {
    // One letter is one action, followed by the layout of what it has changed. The letters stay in
    // the text, so the paragraph grows by one letter with each round.
    history.runAction(ActionDescription.TypeText, () => typeTextIn(document, 'x'))
    layOutChanges(document)
  })
}

for (const [name, count] of [
  ['without equations', 0],
  ['with 500 equations', 1],
] as const) {
  // All 500 paragraphs have the same plain text. The count of 0 or 1 equations in each is the only
  // difference between the two reports, so their times can be compared.
  const document = openDocument(500, index => [
    plain(sentence.repeat(5)),
    ...Array.from({ length: count }, () => formula(index)),
    plain(' and on.'),
  ])
  measure(`a report ${name} is laid out`, () => finishLayout(document), 1)
  const paragraph = document.content[20]
  if (!isParagraph(paragraph)) continue
  // The cursor is at the start of paragraph 20, so the letters go into the plain text before the
  // equation, with most of the report behind them.
  moveCursorToElement(document, paragraph, 'start')
  typeInto(document, `a letter typed into a report ${name}`)
}

for (const count of [10, 1000]) {
  const document = openDocument(1, () => [createEquation(rowOfFractions(count))])
  // The first layout is done before the clock starts, because `typeInto` should measure only the
  // layout of a change.
  finishLayout(document)
  const paragraph = document.content[0]
  if (!isParagraph(paragraph)) continue
  moveCursorToElement(document, paragraph, 'start')
  // Looks for the first math run that has content, since an empty run has no position 1.
  const run = [...runsOf(paragraph)].find(({ math, elements }) => math && elements.length > 0)
  // Moves the cursor from the start of the paragraph into the equation, behind the first element
  // of that run.
  if (run) moveCursorTo(paragraph, { run, position: 1 })
  typeInto(document, `a letter typed into an equation of ${count} objects`)
}

/**
 * The same formulas as linear text. Laid out as plain letters, they show how much of the time is
 * due to the equations and not to the amount of text.
 */
const letters = (index: number): string => formula(index).toLinearText()
for (const [name, itemOf] of [
  ['the letters of 100 formulas', (index: number) => plain(letters(index))],
  ['100 formulas', formula],
] as const) {
  // Twenty equal documents are prepared, because a document that is laid out already can't show
  // the cost of a first layout.
  const documents = Array.from({ length: 20 }, () => openDocument(100, index => [plain('So '), itemOf(index)]))
  let next = 0
  // Every call takes the next document. The last argument is the number of documents, so a higher
  // one would run past the end of the list.
  measure(`a text with ${name} is laid out`, () => finishLayout(documents[next++]!), documents.length)
  // The first document has been laid out by the step above, which the drawing of its page 0 relies
  // on.
  const [document] = documents
  if (!document) continue
  const canvas = createCanvas(800, 1100)
  // The size of an A4 page in millimetres, at about 3.8 pixels per millimetre across and 3.7 down.
  const size = { width: 800, height: 1100, widthMm: 210, heightMm: 297 }
  measure(`a page with ${name} is drawn`, () => {
    drawDocumentPage(
      document,
      0,
      new CanvasGraphics(canvas.getContext('2d') as unknown as CanvasRenderingContext2D, size),
    )
  })
}

// The loading must have finished before the steps below write and read equations.
await loadEquations()
/**
 * Every paragraph calls `formula(0)`, so the file holds 10,000 separate equations of the same
 * form.
 */
const many = writeDocyFile(openDocument(10_000, () => [formula(0)]))
// The engine is reset as in a new page, because a page contains only one document.
measure('10,000 quadratic equations are read', () => (resetEngine(), readDocyFile(many, new Document())), 3)

// Two lengths show how the time grows: a parser with linear cost takes about twice as long for the
// second.
for (const length of [10_000, 20_000]) {
  const formula = 'x=(-b±√(b^2-4ac))/2a+'
  // `repeat` drops the fraction of its count. The formula has 21 characters, so 10,000 / 21 gives
  // 476 copies and 9,996 characters.
  const text = formula.repeat(length / formula.length)
  measure(`reading ${length} characters in the linear format`, () => void parseUnicodeMath([{ text }]), 20)
  const latex = 'x=\\frac{-b\\pm\\sqrt{b^2-4ac}}{2a}+'
  // The LaTeX form has 33 characters, so 303 copies make 9,999. Both formats thus get nearly the
  // same length, but fewer formulas in LaTeX.
  const latexText = latex.repeat(length / latex.length)
  measure(`reading ${length} characters of LaTeX`, () => void parseLatexMath([{ text: latexText }]), 20)
}
