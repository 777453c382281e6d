/*
 * Saves equations as records, reads them back and compares the results. The helpers `write` and
 * `read` use the format of text documents; the first test also sends each equation through a
 * drawing paragraph. Other tests build their records by hand, to cover tracked changes and records
 * that the reader doesn't know. The equation code is loaded once before the tests, and the engine
 * is reset before each one.
 */
import { beforeAll, beforeEach, expect, test } from 'vitest'
import { Random } from '../../../../../test/random'
import { Document } from '../../../word/document/document'
import { CEquation, createEquation } from '../../../word/math/all-math'
import { MathKind } from '../../../word/math/math-kinds'
import { buildMathObject, CMathObject } from '../../../word/math/objects/math-object'
import { CMathMatrixProps } from '../../../word/math/objects/object-props'
import { randomEquation } from '../../../word/math/random-equations.test-model'
import { CMathSlot, createMathSlot } from '../../../word/math/slot/math-slot'
import { convertEquation } from '../../../word/math/text-forms/equation-conversions'
import { createMathRun } from '../../../word/math/text/math-run-props'
import { CParagraph } from '../../../word/text/paragraph/paragraph'
import { runsOf } from '../../../word/text/paragraph/paragraph-content'
import { CReviewInfo, ReviewType } from '../../../word/text/props/review-info'
import { CRunProps } from '../../../word/text/props/run-props'
import { addText } from '../../../word/text/run/run-content'
import { BinaryStreamReader } from '../../base/binary-stream-reader'
import { MemoryStream } from '../../base/memory-stream'
import { resetEngine } from '../../base/reset-engine'
import { BinaryCommonWriter } from '../../base/records/type-length-records'
import { DrawingContentLoader } from '../drawing/content-loader'
import { DrawingContentWriter } from '../drawing/content-writer'
import { readItems } from '../word/paragraph-content'
import { DocyReadState } from '../word/read-state'
import { ContentRecord } from '../word/record-numbers'
import { writeReviewed } from '../word/review-info'
import { storedRunProps } from '../word/run-props'
import { loadEquations, mathParaWriter, readMathPara, type EquationReadForms } from './equation-forms'
import { MathContentRecord, MathObjectRecord, MathParaRecord } from './math-records'

beforeAll(loadEquations)
beforeEach(resetEngine)

function write(equation: CEquation): Uint8Array<ArrayBuffer> {
  const stream = new MemoryStream()
  const writer = new BinaryCommonWriter(stream)
  // `isDrawing` is not set, so run properties are stored in the format of text documents.
  mathParaWriter({ stream, writeRunProps: (type, pr) => writer.writeValue(type, storedRunProps, pr) }, equation)?.()
  return stream.getData().slice()
}

function read(bytes: Uint8Array<ArrayBuffer>): readonly CEquation[] {
  const stream = new BinaryStreamReader(bytes)
  const forms: EquationReadForms = {
    stream,
    readRunProps: length => storedRunProps.read(stream, length).share(),
    // Ordinary text between equations is read as nothing, since these tests look at equations
    // only.
    readText: () => [],
  }
  return (readMathPara(forms, bytes.length) ?? []).filter(item => item instanceof CEquation)
}

test.each(Array.from({ length: 60 }, (_, seed) => seed))('an equation is the same after each save, seed %i', seed => {
  const equation = randomEquation(new Random(seed))
  const bytes = write(equation)
  const again = read(bytes)[0]!
  expect(again.toLinearText()).toBe(equation.toLinearText())
  // Comparing the bytes of a second save also finds lost formatting, which the linear text doesn't
  // show.
  expect(write(again)).toEqual(bytes)
  // A truncated equation must be read in bounded time too.
  for (let length = 0; length < bytes.length; length += 1 + (length >> 3)) read(bytes.slice(0, length))

  const inShape = (item: CEquation): Uint8Array => {
    const paragraph = new CParagraph()
    paragraph.fill([item])
    const stream = new MemoryStream()
    new DrawingContentWriter().writeParagraph(stream, paragraph)
    return stream.getData().slice()
  }
  const stored = inShape(equation)
  const paragraph = new CParagraph()
  // The reader gets a copy of the bytes, so `stored` stays as it was for the comparison below.
  new DrawingContentLoader().readParagraph(new BinaryStreamReader(stored.slice()), stored.length, paragraph)
  const copy = paragraph.content.find(item => item instanceof CEquation)!
  // The equation leaves its paragraph before `inShape` puts it into another one.
  paragraph.takeOut(0, paragraph.content.length)
  expect(inShape(copy)).toEqual(stored)
})

test('equation text without a font gets the font of equations', () => {
  const run = createMathRun()
  // Only the size is set. Reading has to add the font and keep the size.
  run.pr = new CRunProps({ FontSize: 20 }).share()
  addText(run, '1')
  const [equation] = read(write(createEquation(createMathSlot().fill([run]))))
  const looks = [...runsOf(equation!)].map(({ pr }) => [pr.FontSize, pr.RFonts.Latin?.Name])
  expect(looks).toContainEqual([20, 'Cambria Math'])
})

test('an argument without text gets the formatting of its object', () => {
  // The slots are made without runs, unlike those of `createMathSlot` filled below. After reading,
  // each must have exactly one run, with the size of the fraction.
  const fraction = buildMathObject(MathKind.Fraction, { slots: [new CMathSlot(), new CMathSlot()] })
  fraction.pr = new CRunProps({ FontSize: 20 }).share()
  const slot = createMathSlot()
  slot.fill([createMathRun(), fraction])
  const [equation] = read(write(createEquation(slot)))
  const object = equation!.root.content.find(item => item instanceof CMathObject)
  expect([...runsOf(object!)].map(({ pr }) => [pr.FontSize, pr.RFonts.Latin?.Name])).toEqual([
    [20, 'Cambria Math'],
    [20, 'Cambria Math'],
  ])
})

test('tracked changes and unknown records in an equation are kept', () => {
  const info = (Type: ReviewType) => new CReviewInfo({ Type, UserName: 'Ann', DateTime: 1000 }).share()
  const run = createMathRun()
  addText(run, 'x')
  run.reviewInfo = info(ReviewType.Removed)
  const fraction = buildMathObject(MathKind.Fraction)
  fraction.reviewInfo = info(ReviewType.Added)
  const slot = createMathSlot()
  slot.fill([run, fraction])
  const stream = new MemoryStream()
  const writer = new BinaryCommonWriter(stream)
  // The stream holds two equations one after the other: a normal one with tracked changes, and one
  // built by hand from here on.
  stream.writeBytes(write(createEquation(slot)))
  writer.writeItem(MathParaRecord.MathEquation, () => {
    // Slots use the record numbers 0 to 20, so 77 is unknown there.
    writer.writeItem(77, () => stream.writeStringBytes('unknown object'))
    writer.writeItem(MathContentRecord.Matrix, () => {
      // The argument comes before the properties, the reverse of what the writer does. The matrix
      // must still get its properties, including the unknown record 99.
      writer.writeItem(MathObjectRecord.MathArgBase, () => {})
      writer.writeItem(MathObjectRecord.Props, () => writer.writeItem(99, () => stream.writeStringBytes('property')))
    })
  })
  const [first, second] = read(stream.getData().slice())
  const object = first?.root.content.find(item => item instanceof CMathObject)
  // Runs without elements are skipped, as they may surround the run with the text.
  expect([...runsOf(first!)].find(({ elements }) => elements.length > 0)?.reviewInfo?.Type).toBe(ReviewType.Removed)
  expect(object?.reviewInfo?.Type).toBe(ReviewType.Added)
  // Each byte becomes one character, and zero bytes are dropped, so the search works even if
  // characters are stored with zero bytes between them.
  const saved = () => new TextDecoder('latin1').decode(write(second!)).replaceAll('\0', '')
  expect(saved()).toContain('unknown object')
  expect(saved()).toContain('property')
  expect(second!.root.content.find(item => item instanceof CMathObject)?.props).toBeInstanceOf(CMathMatrixProps)
  // Converts the equation there and back in both text forms. The unknown object must survive this;
  // the unknown property is no longer checked.
  for (const format of ['unicode', 'latex'] as const) {
    convertEquation(second!, true, format)
    convertEquation(second!, false, format)
  }
  expect(saved()).toContain('unknown object')
})

test('an equation in inserted text is marked as inserted with everything in it', () => {
  const fraction = buildMathObject(MathKind.Fraction)
  const slot = createMathSlot()
  slot.fill([createMathRun(), fraction])
  const stream = new MemoryStream()
  const writer = new BinaryCommonWriter(stream)
  const info = new CReviewInfo({ Type: ReviewType.Added, UserName: 'Ann' })
  // The change encloses the whole math paragraph, and the fraction has none of its own. Reading
  // must pass the change down to the objects in the equation.
  writeReviewed(writer, info, ContentRecord, () =>
    writer.writeItem(ContentRecord.MathPara, () => stream.writeBytes(write(createEquation(slot)))),
  )
  const state = new DocyReadState(new Document(), new BinaryStreamReader(stream.getData().slice()))
  const [equation] = readItems(state, state.stream.bytesLeft)
  // If the item read is not an equation, this is false and the expectation fails.
  const object = equation instanceof CEquation && equation.root.content.find(item => item instanceof CMathObject)
  expect(object && object.reviewInfo?.UserName).toBe('Ann')
})
