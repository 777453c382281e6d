/*
 * Checks that presentations survive being written to a file and read again, and what reading makes
 * of incomplete or damaged files. The tests build a presentation, turn it into bytes with fileOf
 * and read those into a new presentation with opened, often more than once, because some losses
 * show only when a file that was read is saved again. Comparing bytes works only while nothing in
 * the file depends on the time of saving, hence the fixed clock and the cleared core properties.
 */
import { beforeEach, expect, test } from 'vitest'
import { Random } from '../../../../test/random'
import { platform } from '../../common/base/platform'
import { resetEngine } from '../../common/base/reset-engine'
import { readPptyFile, writePptyFile } from '../../common/binary/slide/ppty-file'
import { TableDirectoryWriter } from '../../common/binary/table-directory'
import { parseTextEnvelope, writeTextEnvelope } from '../../common/binary/text-envelope'
import { MemoryStream } from '../../common/base/memory-stream'
import { createPicture } from '../../common/drawing/control/commands/drawing-builders'
import { rgbColor } from '../../common/drawing/format/colors'
import { solidFill } from '../../common/drawing/format/fills'
import type { Shape } from '../../common/drawing/objects/shape/shape'
import { createShape } from '../../common/drawing/objects/shape/shape-factory'
import { textBodyFields } from '../../common/drawing/shape-text/shape-text-body'
import { keepPictureData } from '../../common/images/user-pictures'
import { CHeaderFooter, CSlideBackground, pageFields } from '../model/page-props'
import { findNotesBody } from '../model/notes-page'
import { CPresentation } from '../model/presentation'
import { CSlideSize, presentationFields } from '../model/presentation-props'
import { SlideAction } from '../model/slide-dfh'
import { addDrawing } from '../model/slide-page'
import { c_oZylSlideTransitionTypes, CZylSlideTransition, transitionOptions } from '../model/slide-transition'
import { followLayout } from '../model/layout-choice'
import { describeSlides, editorWithSlides, layoutOf, textsOf, write } from './slides.test-model'

beforeEach(() => {
  resetEngine()
  platform.now = () => 0
})

/** Returns the file of a presentation without the properties that change with each save. */
function fileOf(presentation: CPresentation): Uint8Array<ArrayBuffer> {
  // This changes the given presentation itself: its core properties stay cleared after the call.
  presentation.coreProps.props = presentation.coreProps.props.copy().clear().share()
  return writePptyFile(presentation)
}

/**
 * Errors of the reader are passed on, which the test of damaged files relies on.
 */
function opened(payload: Uint8Array): CPresentation {
  const presentation = new CPresentation()
  readPptyFile(payload, presentation)
  return presentation
}

/**
 * Gives each slide something different to lose: the first a shape, a transition and notes, the
 * second another layout, a picture and a background, the third its hidden state. The page size and
 * the header settings of the master are changed as well.
 */
async function sample(): Promise<CPresentation> {
  const { presentation } = await editorWithSlides(['One', 'text'], ['Two', 'more'], ['Three'])
  const [one, two, three] = presentation.slides
  presentation.runAction(SlideAction.Unnamed, () => {
    presentationFields.sldSz.set(presentation, new CSlideSize({ cx: 9_144_000, cy: 5_143_500 }))
    followLayout(two!, layoutOf(presentation, 'twoObj'))
    addDrawing(one!, createShape('star5', { x: 10, y: 20, width: 30, height: 40 }, { theme: one!.theme }))
    addDrawing(two!, createPicture(keepPictureData('data:image/png;base64,AAAA')!, 30, 20))
    pageFields.background.set(two!, new CSlideBackground({ bgPr: solidFill(rgbColor(1, 2, 3)) }))
    pageFields.show.set(three!, false)
    pageFields.hf.set(one!.master!, new CHeaderFooter({ sldNum: true, dt: false }))
    pageFields.transition.set(
      one!,
      new CZylSlideTransition({ type: c_oZylSlideTransitionTypes.Push, option: transitionOptions.left, duration: 400 }),
    )
    write(findNotesBody(one!.notes!), 'to be said')
  })
  return presentation
}

test('a saved presentation is read completely and saved again as the same bytes', async () => {
  const written = await sample()
  const bytes = fileOf(written)
  const read = opened(bytes)
  expect(describeSlides(read)).toEqual(describeSlides(written))
  // Slides for which nothing was set have to stay undefined. Reading them as true would look the
  // same to users but would add a property to the next file.
  expect(read.slides.map(({ props }) => props.show)).toEqual([undefined, undefined, false])
  expect(textsOf(read.slides[0]!.notes!)).toEqual(textsOf(written.slides[0]!.notes!))
  expect(read.size).toEqual(written.size)
  const layoutsOf = ({ slideMasters }: CPresentation) =>
    slideMasters.flatMap(master => master.layouts.map(({ props, drawings }) => `${props.name} ${drawings.length}`))
  expect(layoutsOf(read)).toEqual(layoutsOf(written))
  // Compares the second save with the third, the next line with the first. If only the next line
  // fails, reading changes something once and the result is stable from then on.
  expect(Buffer.from(fileOf(read)).equals(fileOf(opened(fileOf(read))))).toBe(true)
  expect(Buffer.from(fileOf(read)).equals(bytes)).toBe(true)
})

test('records that this version cannot read are kept', async () => {
  const presentation = await sample()
  const [slide] = presentation.slides
  const props = slide!.props.copy()
  // A newer version could write such a record.
  props.unread = Uint8Array.from([9, 3, 0, 0, 0, 7, 8, 9])
  slide!.props = props.share()
  // Two rounds are needed: the first shows that the bytes are written from props set here, the
  // second that they are also kept by a presentation that knows them only from a file.
  const again = opened(fileOf(opened(fileOf(presentation))))
  expect(again.slides[0]!.props.unread).toEqual(props.unread)
})

// The slide is the only thing to go by here, so its layout and the page size have to come from the
// reader.
test('a file without masters or layouts gets those that slides need', () => {
  const stream = new MemoryStream()
  new TableDirectoryWriter(stream, 1).writeTable(8, () => {
    stream.writeInt32(1)
    stream.writeByte(0)
    stream.writeInt32(2)
    stream.writeByte(0xfa)
    stream.writeByte(0xfb)
  })
  const presentation = opened(writeTextEnvelope('PPTY', stream.getData()))
  expect(presentation.slides[0]!.layout?.props.name).toBe('Title Slide')
  // Even without a master the page gets a usable size, here with the ratio 4:3.
  expect(presentation.size).toEqual({ width: 254, height: 190.5 })
})

test('damaged files lead to an error or a usable presentation', async () => {
  const whole = fileOf(await sample())
  // The content is taken out of its envelope, so that the damage below hits the records and a
  // valid envelope can be put around them again.
  const raw = parseTextEnvelope(whole).readBytes(Infinity)
  // Tries at most 60 lengths, beginning with the empty file. For 6000 bytes the step is 100 and
  // the last length 5900, so the whole file is never among them.
  for (let length = 0; length < whole.length; length += Math.ceil(whole.length / 60)) {
    expect(() => opened(whole.subarray(0, length))).toThrow()
  }
  // The fixed seed makes a failing round repeatable.
  const random = new Random(7)
  for (let round = 0; round < 60; round++) {
    const damaged = raw.slice()
    // The count starts between 0 and 5 and the loop includes 0, so one to six bytes are
    // overwritten. A byte may be hit twice or get its old value.
    for (let count = random.below(6); count >= 0; count--) damaged[random.below(raw.length)] = random.below(256)
    let read: CPresentation | undefined
    try {
      read = opened(writeTextEnvelope('PPTY', damaged))
    } catch {
      // Refusing the file is a valid result. Only errors after a successful read fail the test.
      continue
    }
    // Laying out, saving and reading again would reveal a presentation that was accepted but
    // cannot be used.
    for (const page of read.allPages) page.layOut()
    opened(fileOf(read))
  }
})

test('text can be written into empty placeholders, even if the file has no text for them', async () => {
  const { presentation } = await editorWithSlides(['One'])
  const title = presentation.slides[0]!.drawings[0] as Shape
  // Leaves the text body in place but without content, so the file has a placeholder with no
  // paragraph. Reading has to supply one, or there would be no place for the cursor.
  textBodyFields.content.set(title.textBody!, undefined)
  const [read] = opened(fileOf(presentation)).slides[0]!.drawings
  expect(read?.getParagraphs?.()).toHaveLength(1)
})
