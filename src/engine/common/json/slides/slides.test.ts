/*
 * Checks what remains of slides, masters, table styles, slide tables and animations after they
 * pass through JSON. Most tests build a small presentation in memory, write a part of it, and read
 * that into the same presentation or an empty one. Reading into the same one shows what is reused,
 * and reading into an empty one shows what is added. The engine is reset before each test, so that
 * no test depends on what an earlier one left behind.
 */
import { beforeEach, describe, expect, test } from 'vitest'
import { runWithoutHistory } from '../../base/history/run-without-history'
import { resetEngine } from '../../base/reset-engine'
import { addOwnTableStyle } from '../../../slide/model/default-table-style'
import { createDefaultMaster } from '../../../slide/model/default-master'
import { MasterSlide } from '../../../slide/model/master-slide'
import { createSlide } from '../../../slide/model/new-slide'
import { pageFields } from '../../../slide/model/page-props'
import { CPresentation, presentationLists } from '../../../slide/model/presentation'
import { Slide } from '../../../slide/model/slide'
import { SlideSizeType } from '../../../slide/model/slide-codes'
import {
  c_oZylSlideTransitionTypes,
  CZylSlideTransition,
  transitionOptions,
} from '../../../slide/model/slide-transition'
import { CTableFrame } from '../../drawing/objects/table-frame'
import { ShdClear } from '../../../word/text/props/shading-border-measure'
import { CJsonReader } from '../json-reader'
import { CJsonWriter } from '../json-writer'
import { readJson } from '../read-json'
import { writeMaster, writeSlide, writeSlideRange } from './pages'
import { readSlideSize, writePresentation } from './presentation'
import { readTableStyle, writeTableStyle } from './table-styles'

beforeEach(resetEngine)

/** Creates a presentation with two slides, which have different layouts of the only master. */
function talk(): CPresentation {
  return runWithoutHistory(() => {
    const presentation = new CPresentation()
    const master = createDefaultMaster(presentation.size)
    presentationLists.slideMasters.insert(presentation, 0, [master])
    // Slide 0 gets layout 0 and slide 1 gets layout 1, so a layout tells which slide a copy came
    // from. The default master must therefore have at least two layouts.
    const slides = [0, 1].map(index => createSlide(presentation, master.layouts[index]!))
    presentationLists.slides.insert(presentation, 0, slides)
    return presentation
  })
}

function readSlides(presentation: CPresentation, plain: unknown): readonly Slide[] {
  // Going through text makes the input like real JSON: members that are undefined disappear, and
  // no object is shared with the source.
  const read = readJson(new CJsonReader({ presentation }), JSON.stringify(plain))
  // A single slide comes back in an array too. Any other result gives an empty list, so a failed
  // read shows up in the tests as a missing slide.
  return Array.isArray(read) ? read.filter(item => item instanceof Slide) : []
}

describe('copied slides', () => {
  test('contain each master and each layout only once', () => {
    const source = talk()
    const plain = writeSlideRange(new CJsonWriter(), source, 0, 1, { layouts: true, masters: true })
    // Arrays must have the same length here, so the empty objects count entries: one master, two
    // layouts and two slides. The master's own list is empty because its layouts are in `layouts`.
    expect(plain).toMatchObject({
      masters: [{ sldLayoutLst: [] }],
      layouts: [{}, {}],
      slides: [{}, {}],
      type: 'slides',
    })
    const target = new CPresentation()
    const slides = readSlides(target, plain)
    expect(target.slideMasters).toHaveLength(1)
    // The master has just the two layouts that the slides use, in the order of the slides.
    expect(slides.map(({ layout }) => layout)).toEqual(target.slideMasters[0]!.layouts)
  })

  test('use the existing layouts if they contain none', () => {
    const presentation = talk()
    const [first] = presentation.slides
    // The second slide is used because its layout is not the first one. With the first slide,
    // falling back to the first layout would look the same as finding the right one.
    const plain = writeSlide(new CJsonWriter(), presentation.slides[1]!)
    expect(readSlides(presentation, plain)[0]?.layout).toBe(presentation.slides[1]!.layout)
    // No layout answers to 'gone', so the slide gets the first layout of the master, which is that
    // of the first slide.
    expect(readSlides(presentation, { ...plain, layout: 'gone' })[0]?.layout).toBe(first!.layout)
    // Neither of the two reads added a master.
    expect(presentation.slideMasters).toHaveLength(1)
  })

  test('add a master if there is none, and their own layout after the others', () => {
    const empty = new CPresentation()
    // Here the layout is a whole object instead of a reference, and the presentation has no master
    // that could hold it.
    const [slide] = readSlides(empty, { type: 'slide', layout: { type: 'sldLayout', cSld: { name: 'Mine' } } })
    const [master] = empty.slideMasters
    expect([slide?.layout?.props.name, master?.layouts.at(-1)]).toEqual(['Mine', slide?.layout])
  })
})

test('keeps the visibility and transition of a slide, and the layouts of a master', () => {
  const presentation = talk()
  const [slide] = presentation.slides
  const { Wipe } = c_oZylSlideTransitionTypes
  // A wipe from a corner is written as the `p:strips` effect. Its direction says where the wipe
  // goes, not where it starts, so top left becomes 'rd', right and down.
  const transition = new CZylSlideTransition({ type: Wipe, option: transitionOptions.topLeft, duration: 700 })
  runWithoutHistory(() => {
    pageFields.transition.set(slide!, transition.share())
    pageFields.show.set(slide!, false)
  })
  const plain = writeSlide(new CJsonWriter(), slide!)
  expect(plain).toMatchObject({ show: false, transition: { dur: 700, effect: { name: 'p:strips', dir: 'rd' } } })
  const [copy] = readSlides(presentation, plain)
  // `show: false` in the JSON corresponds to `isHidden` being true on the slide.
  expect([copy?.isHidden, copy?.transition.isEqual(transition)]).toEqual([true, true])
  const master = readJson(
    new CJsonReader({ presentation }),
    JSON.stringify(writeMaster(new CJsonWriter(), presentation.slideMasters[0]!, true)),
  )
  // If the result is not a master, the left side is false and cannot equal a number, so this also
  // checks the type.
  expect(master instanceof MasterSlide && master.layouts.length).toBe(presentation.slideMasters[0]!.layouts.length)
  // The master is added at the end although the presentation already has the one it was written
  // from.
  expect(presentation.slideMasters.at(-1)).toBe(master)
})

test('writes the conformance of a presentation, and reads slide sizes by name', () => {
  expect(writePresentation(new CJsonWriter(), new CPresentation())).toMatchObject({ conformance: 'transitional' })
  // An unknown name such as 'round' does not throw, but leaves the type undefined.
  const typeOf = (type: string) => readSlideSize(new CJsonReader(), { cx: 1, cy: 2, type })?.type
  expect([typeOf('screen4x3'), typeOf('round')]).toEqual([SlideSizeType.screen4x3, undefined])
})

test('reuses an equal table style, and adds a different one with the same name', () => {
  const presentation = talk()
  const { tableStyles } = presentation
  const style = tableStyles.get(addOwnTableStyle(tableStyles))!
  const plain = JSON.parse(JSON.stringify(writeTableStyle(new CJsonWriter(), style)))
  expect(plain).toMatchObject({
    name: 'Default Table',
    firstRow: { rPr: { b: true }, tcBdr: { bottom: { val: 'single' } } },
  })
  const reader = new CJsonReader({ presentation })
  // `toBe` asks for the same object: a style with equal name and content is found again, not
  // copied.
  expect(readTableStyle(reader, plain)).toBe(style)
  // Without `firstRow` the content differs while the name stays 'Default Table', so the name alone
  // must not count as a match.
  const other = readTableStyle(reader, { ...plain, firstRow: undefined })
  // Two ids in total: the first read added nothing, and the second added one style after the
  // existing one.
  expect(tableStyles.items.map(({ id }) => id)).toEqual([style.id, other.id])
})

test('a slide table that is read from JSON has its style options and its fill', () => {
  const fill = { type: 'fill', fill: { type: 'noFill' } }
  const cell = { content: [{ type: 'paragraph', content: [{ type: 'run', content: ['x'] }] }] }
  const graphic = {
    type: 'table',
    tblGrid: [{ w: 1440 }],
    tblPr: { firstRow: true, fill },
    content: [{ content: [cell] }],
  }
  const frame = readJson(new CJsonReader(), JSON.stringify({ type: 'graphicFrame', graphic }))
  const { table } = frame instanceof CTableFrame ? frame : {}
  // `BandedRows` is not in `tblPr` and stays undefined instead of becoming false. Even `noFill`
  // gives a shading, whose value is `ShdClear`.
  expect([table?.look.FirstRow, table?.look.BandedRows, table?.pr.Shd?.Value]).toEqual([true, undefined, ShdClear])
  // The cell contains the paragraph from the JSON and no additional empty one.
  expect(table?.rows[0]?.cells[0]?.content.content).toHaveLength(1)
})

test('animations refer to the new ids of their drawings', () => {
  const presentation = talk()
  const [slide] = presentation.slides
  const [drawing] = slide!.drawings
  const spTgt = { spid: drawing!.id }
  // The same drawing is named in two places, as the target of an animation and in the build list,
  // and both have to follow when its id changes.
  const timing = {
    tnLst: [{ objType: 'set', cBhvr: { tgtEl: { spTgt } } }],
    bldLst: [{ spid: drawing!.id, type: 'bldP' }],
  }
  const plain = writeSlide(new CJsonWriter(), slide!)
  const [copy] = readSlides(presentation, { ...plain, timing })
  const spid = copy!.drawings[0]!.id
  expect(spid).not.toBe(drawing!.id)
  // Writing the copy again shows the ids it holds. Both must be the new `spid`; an old one would
  // point at the drawing of the original slide.
  expect(writeSlide(new CJsonWriter(), copy!).timing).toMatchObject({
    tnLst: [{ objType: 'set', cBhvr: { tgtEl: { spTgt: { spid } } } }],
    bldLst: [{ spid, type: 'bldP' }],
  })
})
