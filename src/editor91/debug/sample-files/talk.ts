/*
 * Builds presentations in memory: a sample with many kinds of content, an album of pictures, a
 * very long one and one with a single slide. `PresentationWriter` sets the size and the masters,
 * and then appends slides whose placeholders are filled from a list of texts. The create functions
 * use it inside `whileLoading` and `runWithoutHistory`, and add drawings, a chart, notes or a
 * comment to the slides that `add` returns. Positions and sizes of drawings are in mm, while the
 * slide size is given in EMU.
 */
import { runWithoutHistory } from '../../../engine/common/base/history/run-without-history'
import { objectRegistry } from '../../../engine/common/base/object-registry'
import { registerCharts } from '../../../engine/common/binary/charts/frame-content'
import { ChartType } from '../../../engine/common/charts/model/types/chart-type'
import { createPicture } from '../../../engine/common/drawing/control/commands/drawing-builders'
import { transformFields } from '../../../engine/common/drawing/objects/drawing-props'
import type { GraphicObjectBase } from '../../../engine/common/drawing/objects/graphic-object-base'
import { Shape } from '../../../engine/common/drawing/objects/shape/shape'
import { addTextContent, createShape } from '../../../engine/common/drawing/objects/shape/shape-factory'
import { findFreePlaceholder, placeObject, vacatePlaceholder } from '../../../engine/slide/model/commands/place-objects'
import { createTableFrame } from '../../../engine/slide/model/commands/slide-tables'
import { commentList, CSlideComment, CSlideCommentData } from '../../../engine/slide/model/comments/slide-comment'
import { createDefaultMaster, createDefaultNotesMaster } from '../../../engine/slide/model/default-master'
import { defaultTableStyle } from '../../../engine/slide/model/default-table-style'
import { createSlide } from '../../../engine/slide/model/new-slide'
import { findNotesBody } from '../../../engine/slide/model/notes-page'
import { pageFields } from '../../../engine/slide/model/page-props'
import { placeInBox } from '../../../engine/slide/model/place-in-box'
import { placeholderOf } from '../../../engine/slide/model/placeholders'
import { CPresentation, presentationLists } from '../../../engine/slide/model/presentation'
import { CSlideSize, presentationFields } from '../../../engine/slide/model/presentation-props'
import type { Slide } from '../../../engine/slide/model/slide'
import { SlideLayoutType, SlideSizeType } from '../../../engine/slide/model/slide-codes'
import { addDrawing } from '../../../engine/slide/model/slide-page'
import { typeTextIn } from '../../../engine/word/blocks/container-typing'
import { isParagraph } from '../../../engine/word/text/layout/paragraph-spacing'
import { paragraphFields } from '../../../engine/word/text/paragraph/paragraph-changes'
import type { PresentationEditor } from '../../../engine/slide/editor/presentation-editor'
import '../../../engine/word/text/registrations'
import { createHarvestChart } from './charts'

// Runs when the module is loaded, and so before any function below can create a chart.
registerCharts()

/** Texts of a slide's placeholders, in their order. Each line is a paragraph, and each tab before it is a level. */
type Texts = readonly string[]

/**
 * Fills a shape with text and then sets the levels of its paragraphs. Drawings of other kinds, and
 * missing ones, are left alone.
 */
export function write(drawing: GraphicObjectBase | undefined, text: string): void {
  if (!(drawing instanceof Shape)) return
  const content = addTextContent(drawing)
  // Tabs only tell the level, so they must not get into the text. Line breaks stay, because each
  // of them starts a paragraph.
  typeTextIn(content, text.replaceAll('\t', ''))
  text.split('\n').forEach((line, index) => {
    const paragraph = content.content[index]
    // The position of the last tab gives the level: none gives 0, one in front gives 1, two give
    // 2. A tab further inside the line would give a wrong level, so tabs may stand only at the
    // start.
    const level = line.lastIndexOf('\t') + 1
    // Level 0 is not written, so these paragraphs have no level of their own.
    if (level > 0 && isParagraph(paragraph)) paragraphFields.Lvl.set(paragraph, level)
  })
}

/** Builds a presentation slide by slide. */
export class PresentationWriter {
  readonly presentation: CPresentation

  constructor(editor?: PresentationEditor) {
    this.presentation = new CPresentation(editor)
    const { presentation } = this
    // The size is in EMU, 36,000 to a mm, so the slide measures about 338.7 by 190.5 mm. It has to
    // be set before the master is created, which takes its size from the presentation.
    presentationFields.sldSz.set(
      presentation,
      new CSlideSize({ cx: 12_192_000, cy: 6_858_000, type: SlideSizeType.wideScreen }),
    )
    // `add` looks for layouts in this master, so it must be there before the first slide.
    presentationLists.slideMasters.insert(presentation, 0, [createDefaultMaster(presentation.size)])
    presentationLists.notesMasters.insert(presentation, 0, [createDefaultNotesMaster()])
  }

  /**
   * Appends a slide and returns it, so that callers can add drawings. Texts go to the placeholders
   * by position: an empty text keeps the place of one that stays empty, missing texts leave the
   * rest untouched, and surplus texts are ignored.
   */
  add(type: SlideLayoutType, texts: Texts): Slide {
    const { presentation } = this
    // The type must be among the layouts of the default master, since there is no fallback.
    const layout = presentation.slideMasters[0]!.layouts.find(({ props }) => props.type === type)!
    const slide = createSlide(presentation, layout)
    const placeholders = slide.drawings.filter(placeholderOf)
    texts.forEach((text, index) => placeholders[index] && write(placeholders[index], text))
    presentationLists.slides.insert(presentation, presentation.slides.length, [slide])
    return slide
  }
}

/** Creates a presentation with one slide that has only a title. */
export function createOneSlide(title: string): CPresentation {
  // Both wrappers hand through the result of the inner function. The whole construction happens
  // inside them, so that no step of it gets into the undo history.
  return objectRegistry.whileLoading(() =>
    runWithoutHistory(() => {
      const talk = new PresentationWriter()
      talk.add(SlideLayoutType.titleOnly, [title])
      return talk.presentation
    }),
  )
}

/**
 * Resolved relative to this module, so the picture has to lie beside it.
 */
const samplePicture = new URL('sheet.png', import.meta.url).href

/** Adds a table with rows of texts, in the style of new tables. */
function addTable(slide: Slide, presentation: CPresentation, rows: readonly (readonly string[])[]): void {
  // The first row gives the number of columns. Without rows the table is created with one column.
  const frame = createTableFrame(rows[0]?.length ?? 1, rows.length, slide.size, defaultTableStyle(presentation))
  addDrawing(slide, frame)
  // Walks over the cells of the frame rather than over the texts, so a short row just leaves its
  // last cells empty.
  frame.table?.rows.forEach(({ cells }, row) =>
    cells.forEach(({ content }, column) => typeTextIn(content, rows[row]?.[column] ?? '')),
  )
}

/** Creates a presentation with a title slide, and with twelve slides that have a photo and a line of text each. */
export function createAlbum(pictureAddress: string): CPresentation {
  return objectRegistry.whileLoading(() =>
    runWithoutHistory(() => {
      const album = new PresentationWriter()
      album.add(SlideLayoutType.title, ['A year in the garden', 'Twelve pictures'])
      for (let month = 1; month <= 12; month++) {
        const slide = album.add(SlideLayoutType.titleOnly, [`Month ${month}`])
        const picture = createPicture(pictureAddress, 200, 120)
        addDrawing(slide, picture)
        // The picture is 200 mm wide on a slide of about 338.7, so 69 centres it. It covers 50 to
        // 170 mm vertically, with room for the title above.
        transformFields.offX.set(picture, 69)
        transformFields.offY.set(picture, 50)
      }
      return album.presentation
    }),
  )
}

/** Creates a presentation with 500 slides that have a usual amount of text. */
export function createLongPresentation(): CPresentation {
  return objectRegistry.whileLoading(() =>
    runWithoutHistory(() => {
      const talk = new PresentationWriter()
      for (let number = 1; number <= 500; number++) {
        // The body has three paragraphs, of which the middle one is a level deeper.
        talk.add(SlideLayoutType.obj, [`Slide ${number}`, 'One thing\n\tand what follows\nAnother thing'])
      }
      return talk.presentation
    }),
  )
}

/** Creates a small presentation with slides in many layouts. */
export function createSamplePresentation(editor?: PresentationEditor, pictureAddress = samplePicture): CPresentation {
  return objectRegistry.whileLoading(() =>
    runWithoutHistory(() => {
      const talk = new PresentationWriter(editor)
      const { title, obj, secHead, twoObj, twoTxTwoObj, titleOnly, objTx, picTx } = SlideLayoutType
      talk.add(title, ['The garden in winter', 'What sleeps, what grows, and what to do'])
      talk.add(obj, [
        'What to do in November',
        'Cut back the roses\n\tOnly the weak shoots\n\t\tAnd those that cross\nCover the beds with leaves\nEmpty the water butt',
      ])
      talk.add(secHead, ['Trees', 'They are planted while the ground is still soft'])
      talk.add(twoObj, ['Apples and pears', 'Apples\n\tLate sorts keep until May', 'Pears\n\tThey need a warm wall'])
      // The texts alternate between a heading and its body: "Compost" stands over "Slow" and
      // "Free", and "Fertiliser" over "Fast" and "Dear".
      talk.add(twoTxTwoObj, ['Two ways', 'Compost', 'Slow\nFree', 'Fertiliser', 'Fast\nDear'])
      const drawn = talk.add(titleOnly, ['A plan of the beds'])
      for (const [index, preset] of ['roundRect', 'ellipse', 'rightArrow', 'star5'].entries()) {
        // The boxes start at 30, 102, 174 and 246 mm, with gaps of 12. The last one ends at 306,
        // still inside the slide.
        const box = { x: 30 + index * 72, y: 70, width: 60, height: 50 }
        const shape = createShape(preset, box, { theme: drawn.theme })
        addDrawing(drawn, shape)
        write(shape, `Bed ${index + 1}`)
      }
      talk.add(objTx, ['A text beside', 'The content takes\nthe right side', 'The left third explains it'])
      // The empty text stands for the picture's placeholder. Without it the caption would go
      // there.
      const pictured = talk.add(picTx, ['A picture', '', 'Pictures stand on the right'])
      const placeholder = findFreePlaceholder(pictured, 'picture')
      if (placeholder) {
        const picture = createPicture(pictureAddress, 100, 70)
        // The place is taken over from the placeholder before the picture is inserted, because its
        // box is needed again for the final size.
        const place = vacatePlaceholder(pictured, placeholder)
        placeObject(pictured, picture, place)
        // The picture was created with 100 by 70 mm, which is only provisional. Here it is fitted
        // to the box of the placeholder.
        placeInBox(picture, place.box)
      }
      // A slide with no texts at all, so that its placeholders stay empty.
      talk.add(obj, [])
      addTable(talk.add(titleOnly, ['When to harvest']), talk.presentation, [
        ['Sort', 'Ripe', 'Keeps until'],
        ['Cox', 'September', 'December'],
        ['Boskoop', 'October', 'March'],
      ])
      const charted = talk.add(titleOnly, ['What the trees gave'])
      const chart = createHarvestChart(ChartType.columnStacked, 'Harvest', { width: 220, height: 110 })
      addDrawing(charted, chart)
      // The chart is 220 mm wide, so it covers 60 to 280 and is nearly centred.
      transformFields.offX.set(chart, 60)
      transformFields.offY.set(chart, 60)
      const hidden = talk.add(obj, ['If somebody asks', 'Nothing grows below five degrees'])
      // The slide stays in the presentation but is left out when it is shown.
      pageFields.show.set(hidden, false)
      if (hidden.notes) write(findNotesBody(hidden.notes), 'Only if there is time')
      const about = new CSlideCommentData({ text: 'Is there a better picture?', userId: 'ann', userName: 'Ann' })
      // The comment belongs to the slide with the picture, which was added several slides earlier.
      commentList.insert(pictured, 0, [new CSlideComment(about.share(), 10, 10)])
      return talk.presentation
    }),
  )
}
