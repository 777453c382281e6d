import { PlaceholderType, TextAnchor } from '../../common/base/constants/drawing-codes'
import { runWithoutHistory } from '../../common/base/history/run-without-history'
import { lazy } from '../../common/base/lazy'
import { defaultColorMap } from '../../common/drawing/format/color-mapping'
import { createDefaultTheme } from '../../common/drawing/format/default-theme'
import type { CDrawingTheme } from '../../common/drawing/format/theme'
import type { Shape } from '../../common/drawing/objects/shape/shape'
import { addTextContent } from '../../common/drawing/objects/shape/shape-factory'
import type { FillBox } from '../../common/graphics/renderer-base'
import { Jc } from '../../word/text/props/paragraph-props'
import { createPlaceholder, placeholderBoxes, scaleBox, type PlaceholderLook } from './default-placeholders'
import { defaultNotesStyle, defaultTextStyles, plainLines } from './default-text-styles'
import { masterLayouts, MasterSlide } from './master-slide'
import { NotesMaster, NotesPage } from './notes-page'
import { CSlideBackground, CSlidePageProps } from './page-props'
import type { CPresentation } from './presentation'
import { SlideLayoutType } from './slide-codes'
import { SlideLayout } from './slide-layout'
import { addDrawing, type PageSize, type SlidePage } from './slide-page'
import { CStyleRef } from '../../common/drawing/format/shape-styles'
import { schemeColor } from '../../common/drawing/format/colors'
import { ThemeColorSlot } from '../../common/base/constants/drawing-codes'

const { body, ctrTitle, dt, ftr, obj, pic, sldImg, sldNum, subTitle, title } = PlaceholderType
const { b: bottom, ctr: middle, t: top } = TextAnchor

type Row = readonly [type: PlaceholderType, look?: PlaceholderLook]

const box = (x: number, y: number, width: number, height: number): FillBox => ({ x, y, width, height })

/** Distance between two columns, in mm. */
const gap = 8
const { title: titleBox, body: bodyBox } = placeholderBoxes
const columnWidth = (bodyBox.width - gap) / 2
const columns = [bodyBox.x, bodyBox.x + columnWidth + gap] as const
/** Height of the line of text above a column, in mm. */
const headingHeight = 14
const thirdWidth = bodyBox.width / 3 - gap
const besideThird = bodyBox.x + thirdWidth + gap
const besideBox = box(
  besideThird,
  titleBox.y,
  bodyBox.width - thirdWidth - gap,
  bodyBox.y + bodyBox.height - titleBox.y,
)

const column = (index: 0 | 1, idx: string, below = 0): Row => [
  obj,
  { idx, box: box(columns[index], bodyBox.y + below, columnWidth, bodyBox.height - below) },
]
const heading = (index: 0 | 1, idx: string): Row => [
  body,
  { idx, anchor: bottom, lstStyle: plainLines(24), box: box(columns[index], bodyBox.y, columnWidth, headingHeight) },
]
/** Returns a title and a text in the left third, and a placeholder of the given type beside them. */
const beside = (type: PlaceholderType): readonly Row[] => [
  [title, { anchor: bottom, lstStyle: plainLines(32), box: box(bodyBox.x, titleBox.y, thirdWidth, 44) }],
  [type, { idx: '1', box: besideBox, lstStyle: type === pic ? plainLines(24) : undefined }],
  [body, { idx: '2', lstStyle: plainLines(16), box: box(bodyBox.x, 60, thirdWidth, 108) }],
]

/** The layouts of a new master, without date, footer and slide number. */
const layoutRows = lazy((): readonly (readonly [type: SlideLayoutType, name: string, rows: readonly Row[]])[] => [
  [
    SlideLayoutType.title,
    'Title Slide',
    [
      [ctrTitle, { anchor: bottom, lstStyle: plainLines(54, Jc.Center), box: box(42, 50, 254.67, 44) }],
      [subTitle, { idx: '1', lstStyle: plainLines(24, Jc.Center), box: box(42, 100, 254.67, 36) }],
    ],
  ],
  [SlideLayoutType.obj, 'Title and Content', [[title], [obj, { idx: '1' }]]],
  [
    SlideLayoutType.secHead,
    'Section Header',
    [
      [title, { anchor: bottom, box: box(24, 60, 290.67, 50) }],
      [body, { idx: '1', lstStyle: plainLines(24), box: box(24, 114, 290.67, 34) }],
    ],
  ],
  [SlideLayoutType.twoObj, 'Two Content', [[title], column(0, '1'), column(1, '2')]],
  [
    SlideLayoutType.twoTxTwoObj,
    'Comparison',
    [[title], heading(0, '1'), column(0, '2', headingHeight), heading(1, '3'), column(1, '4', headingHeight)],
  ],
  [SlideLayoutType.titleOnly, 'Title Only', [[title]]],
  [SlideLayoutType.blank, 'Blank', []],
  [SlideLayoutType.objTx, 'Content with Caption', beside(obj)],
  [SlideLayoutType.picTx, 'Picture with Caption', beside(pic)],
])

const marginRows: readonly Row[] = [
  [dt, { idx: '10' }],
  [ftr, { idx: '11' }],
  [sldNum, { idx: '12' }],
]

function fillPage(page: SlidePage, rows: readonly Row[], size: PageSize): void {
  for (const [type, look = {}] of rows) {
    addDrawing(page, createPlaceholder(type, { ...look, box: look.box && scaleBox(look.box, size) }))
  }
}

/**
 * Creates a layout with the placeholders in `rows`, by default a title, and with a date, footer and slide number. It is
 * kept even if no slide uses it.
 */
export function createLayout(
  size: PageSize,
  name: string,
  type: SlideLayoutType,
  rows: readonly Row[] = [[title]],
): SlideLayout {
  return runWithoutHistory(() => {
    const layout = new SlideLayout(new CSlidePageProps({ name, type, preserve: true, userDrawn: false }))
    fillPage(layout, [...rows, ...marginRows], size)
    return layout
  })
}

/** Creates a master with nine layouts. It is not in a presentation yet. */
export function createDefaultMaster(size: PageSize, theme: CDrawingTheme = createDefaultTheme()): MasterSlide {
  return runWithoutHistory(() => {
    const background = new CSlideBackground({
      bgRef: new CStyleRef({ idx: 1001, color: schemeColor(ThemeColorSlot.bg1) }),
    })
    const master = new MasterSlide(
      undefined,
      new CSlidePageProps({ theme, background, clrMap: defaultColorMap, txStyles: defaultTextStyles() }),
    )
    const { title: ofTitle, body: ofBody, ...margins } = placeholderBoxes
    fillPage(
      master,
      [
        [title, { box: ofTitle, anchor: middle, shrinks: true }],
        [body, { idx: '1', box: ofBody, anchor: top, shrinks: true }],
        [dt, { idx: '2', box: margins.dt, anchor: middle, lstStyle: plainLines(12, Jc.Left) }],
        [ftr, { idx: '3', box: margins.ftr, anchor: middle, lstStyle: plainLines(12, Jc.Center) }],
        [sldNum, { idx: '4', box: margins.sldNum, anchor: middle, lstStyle: plainLines(12, Jc.Right) }],
      ],
      size,
    )
    const layouts = layoutRows().map(([type, name, rows]) => createLayout(size, name, type, rows))
    masterLayouts.insert(master, 0, layouts)
    return master
  })
}

/** Boxes on a notes page, in mm. */
const notesBoxes = { image: box(25, 20, 140.5, 79), text: box(19, 112, 152.5, 122) }

export function createDefaultNotesMaster(theme: CDrawingTheme = createDefaultTheme()): NotesMaster {
  return runWithoutHistory(() => {
    const master = new NotesMaster(
      undefined,
      new CSlidePageProps({ theme, clrMap: defaultColorMap, notesStyle: defaultNotesStyle() }),
    )
    addDrawing(master, createPlaceholder(sldImg, { idx: '2', box: notesBoxes.image }))
    addDrawing(master, createPlaceholder(body, { idx: '3', box: notesBoxes.text }))
    return master
  })
}

/** Creates the placeholder for the text of notes. */
export function createNotesBody(): Shape {
  return runWithoutHistory(() => {
    const text = createPlaceholder(body, { idx: '1' })
    addTextContent(text)
    return text
  })
}

/** Creates an empty notes page. `pageFields.notes.set(slide, notes)` adds it to a slide. */
export function createNotesPage({ notesMasters }: Pick<CPresentation, 'notesMasters'>): NotesPage {
  return runWithoutHistory(() => {
    const notes = new NotesPage(new CSlidePageProps({ notesMaster: notesMasters[0] }))
    addDrawing(notes, createPlaceholder(sldImg))
    addDrawing(notes, createNotesBody())
    return notes
  })
}
