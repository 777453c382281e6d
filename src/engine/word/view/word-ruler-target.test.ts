/*
 * Checks what the rulers show and what a drag on them changes in a text document. Each drag takes
 * the same path as in use: the state is read from the view, a handle is found at a point, the
 * state with the moved handle is computed, and the result is applied to a `WordRulerTarget`, which
 * changes the document. The tests then read the state again or look at the document's properties.
 * No page is shown; a `WordDrawingDocument` serves as the editor's view port and receives the
 * ruler contexts.
 */
import { beforeEach, describe, expect, test } from 'vitest'
import { installTestFonts } from '../../../../test/fonts'
import { resetEngine } from '../../common/base/reset-engine'
import { hitHorizontalRuler, applyHorizontalDrag, moveHorizontalHandle } from '../../common/rulers/horizontal-drags'
import {
  RULER_OBJECT_TYPE_COLUMNS,
  RULER_OBJECT_TYPE_FOOTER,
  RULER_OBJECT_TYPE_HEADER,
  RULER_OBJECT_TYPE_TABLE,
} from '../../common/rulers/ruler-kinds'
import { RulerTabKind, type RulerState } from '../../common/rulers/ruler-target'
import { applyVerticalDrag, hitTestVerticalRuler, moveVerticalHandle } from '../../common/rulers/vertical-drags'
import { getCurrentParagraph } from '../blocks/container-cursor'
import { addInlineTable } from '../blocks/container-table-commands'
import { typeTextIn } from '../blocks/container-typing'
import { runAction } from '../document/actions'
import { enterHeaderFooter } from '../document/commands/header-footer-commands'
import { DocumentAction } from '../document/document-dfh'
import { pressKey } from '../document/document-keys'
import { allDrawings } from '../drawings/drawing-holders'
import '../editor/registrations'
import { WordEditor } from '../editor/word-editor'
import { finishLayout } from '../layout/layout-slices'
import { CPageMargins, CPageSize, CSectionSettings, PageOrientation } from '../sections/section-settings'
import { containerOf } from '../text/paragraph/paragraph-commands'
import { compiledProps } from '../text/paragraph/compiled-props'
import { CParagraphIndent } from '../text/props/indent-spacing'
import { CParagraphProps } from '../text/props/paragraph-props'
import { CTabStop } from '../text/props/tab-stops'
import { WordDrawingDocument } from './word-drawing-document'
import { readRulerState, WordRulerTarget } from './word-ruler-target'

beforeEach(() => {
  resetEngine()
  installTestFonts('gg')
})

/**
 * In mm. On the page of 210 × 297 mm, the text spans 20 to 195 across and 20 to 277 down.
 */
const margins = { left: 20, right: 15, top: 20, bottom: 20, header: 8, footer: 9 }

function rulersOn(text: string) {
  const editor = new WordEditor()
  const { document } = editor
  document.lastSection.settings = new CSectionSettings({
    pgSz: new CPageSize({ w: 210, h: 297 }),
    pgMar: new CPageMargins(margins),
  }).share()
  typeTextIn(document, text)
  const view = new WordDrawingDocument(editor)
  editor.viewPort = view
  finishLayout(document)
  const target = new WordRulerTarget(editor)
  // Read anew at each call, because a drag makes an earlier state outdated.
  const state = () => readRulerState(view)!
  return {
    editor,
    state,
    target,
    // The y of `from` selects among handles that are close to each other: the tests use 3 for
    // margins and for borders of columns, and 4 or 6 for indents.
    dragAcross(from: readonly [x: number, y: number], x: number) {
      const handle = hitHorizontalRuler(state(), ...from, 1)!
      applyHorizontalDrag(moveHorizontalHandle(state(), handle, x), handle, 4, target)
    },
    dragDown(from: number, y: number) {
      const hit = hitTestVerticalRuler(state(), 2, from)
      applyVerticalDrag(moveVerticalHandle(state(), hit, y), hit, target)
    },
  }
}

const pressShiftHome = ({ document }: WordEditor) =>
  pressKey(document, { key: 'Home', ctrlKey: false, shiftKey: true, metaKey: false })

const tabAt = (Pos: number) => new CTabStop({ Pos })

/**
 * Outside a header or footer, the edges are NaN, which matches none of the expected numbers.
 */
const edgesOf = ({ context }: RulerState) => {
  const isShown = context.kind === RULER_OBJECT_TYPE_HEADER || context.kind === RULER_OBJECT_TYPE_FOOTER
  return isShown ? context.edges : { top: NaN, bottom: NaN }
}

/**
 * Rounds numbers at any depth. Properties that are undefined disappear on the way through JSON.
 */
const rounded = (values: object): unknown =>
  JSON.parse(JSON.stringify(values, (_, value: unknown) => (typeof value === 'number' ? Math.round(value) : value)))

describe('dragging on a ruler', () => {
  test.each([
    ['usual pages', {}],
    ['mirrored pages', { mirrorMargins: true, gutter: 7 }],
    ['a gutter on the right', { mirrorMargins: true, gutter: 7, isGutterOnRight: true }],
    ['a gutter above, and an exact margin', { gutterAtTop: true, gutter: 7, top: -20 }],
  ])('moves margins, and one undo step restores each: %s', (_, setup) => {
    const { editor, state, dragAcross, dragDown } = rulersOn('one\n'.repeat(80))
    editor.zyl_setPageSetup(setup)
    // Typing leaves the cursor on the second page, so that page comes first. Both are tested
    // because mirrored pages have different margins on left and right.
    for (const page of [1, 0]) {
      expect(state().page).toBe(page)
      const before = state().edges
      dragAcross([before.left, 3], 30)
      dragAcross([before.right, 3], 185)
      dragDown(before.top, 30)
      dragDown(before.bottom, 270)
      expect(rounded(state().edges)).toEqual({ left: 30, right: 185, top: 30, bottom: 270 })
      // One undo for each of the four drags. If a drag created no step or two, the edges would
      // differ from `before`.
      for (let step = 0; step < 4; step++) editor.zyl_undo()
      expect(state().edges).toEqual(before)
      // The rulers follow the cursor, so this brings the first page into the next pass.
      pressKey(editor.document, { key: 'Home', ctrlKey: true, shiftKey: false, metaKey: false })
    }
  })

  test('releasing a margin where it was creates no undo step', () => {
    const { editor, state, dragAcross } = rulersOn('one')
    // Gives the undo below something to revert. The right edge is then at 184.6; if the drag
    // without movement created a step, undo would revert only that, and the edge wouldn't return
    // to 210 - 15 = 195.
    editor.zyl_setPageSetup({ right: 25.4 })
    const { left } = state().edges
    dragAcross([left, 3], left)
    editor.zyl_undo()
    expect(state().edges.right).toBe(195)
  })

  // The header begins at 8 and ends where the body begins, at 20, or at 27 with a gutter of 7
  // above. The footer's upper edge depends on the height of its text, so it is read from the state
  // instead.
  test.each([
    ['header', 8, 5, { top: 5, bottom: 20 }, {}],
    ['header', 20, 30, { top: 8, bottom: 30 }, {}],
    ['header', 27, 30, { top: 8, bottom: 30 }, { gutterAtTop: true, gutter: 7 }],
    ['footer', undefined, 270, { top: 270 }, {}],
  ] as const)(
    'moves the edge of the %s from %s (undefined: its top) to %i mm, and one undo step restores it',
    (kind, from, to, shown, setup) => {
      const { editor, state, dragDown } = rulersOn('one')
      editor.zyl_setPageSetup(setup)
      enterHeaderFooter(editor.document, 0, kind)
      editor.zyl_enterText('x')
      const before = edgesOf(state())
      dragDown(from ?? before.top, to)
      expect(rounded(edgesOf(state()))).toMatchObject(shown)
      // In a header, one edge stays while the other is dragged. A footer moves as a whole, so both
      // of its edges change.
      expect(edgesOf(state()).top === before.top || edgesOf(state()).bottom === before.bottom).toBe(kind === 'header')
      editor.zyl_undo()
      expect(edgesOf(state())).toEqual(before)
    },
  )

  test('changes the columns of the section with the cursor, even if another section begins the page', () => {
    const { editor, state, dragAcross } = rulersOn('one')
    editor.zyl_addSectionBreak('continuous')
    editor.zyl_setColumns({ num: 2, space: 10, equalWidth: true })
    const columns = () => {
      const { context } = state()
      return context.kind === RULER_OBJECT_TYPE_COLUMNS && rounded(context.columns.columns)
    }
    // The text is 175 wide. Without the space of 10, each column gets 82.5, so the gap lies
    // between about 102.5 and 112.5.
    expect(columns()).toEqual([
      { left: 20, right: 102 },
      { left: 113, right: 195 },
    ])
    // The columns stay equally wide: moving one side of the gap by 5 widens the gap to 20, and
    // both columns shrink to 77.5.
    dragAcross([112.5, 3], 117.5)
    expect(columns()).toEqual([
      { left: 20, right: 98 },
      { left: 118, right: 195 },
    ])
    // The first section, which begins the page, keeps its single column.
    expect(editor.document.sections.entries[0]!.section.settings.cols?.num ?? 1).toBe(1)
  })

  test('changes only the dragged indent or tab of all selected paragraphs', () => {
    const { editor, state, target, dragAcross } = rulersOn('one\ntwo')
    const [one, two] = editor.document.paragraphs
    one!.pr = new CParagraphProps({ Tabs: [tabAt(30)], Ind: new CParagraphIndent({ Left: 10 }) }).share()
    two!.pr = new CParagraphProps({ Tabs: [tabAt(30), tabAt(60)] }).share()
    editor.zyl_selectAll()
    // These are the edges of the text area without indents, so they remain valid after the first
    // drag.
    const { left, right } = state().text
    dragAcross([right, 4], right - 20)
    dragAcross([left + 10, 4], left + 15)
    // Replaces the tab at 30 in both paragraphs. The next call passes no old tab and so adds one;
    // the tab at 60, which only the second paragraph has, stays.
    target.changeTab({ position: 30, kind: RulerTabKind.Left }, { position: 40, kind: RulerTabKind.Left })
    target.changeTab(undefined, { position: 50, kind: RulerTabKind.Left })
    // Both paragraphs get the same left indent of 15, but their first lines stay where they were:
    // 15 - 5 = 10 in the first and 15 - 15 = 0 in the second.
    expect([one, two].map(paragraph => compiledProps(paragraph!).ParaPr.Ind)).toMatchObject([
      { Left: 15, FirstLine: -5, Right: 20 },
      { Left: 15, FirstLine: -15, Right: 20 },
    ])
    const positions = [one, two].map(paragraph => paragraph!.pr.Tabs?.map(({ Pos = 0 }) => Math.round(Pos)))
    expect(positions).toEqual([
      [40, 50],
      [40, 50, 60],
    ])
  })

  test('shows the page and the margins of selected text, even if another page is above it', () => {
    const { editor, state } = rulersOn('one')
    editor.zyl_addSectionBreak('nextPage')
    editor.zyl_setPageSetup({ orientation: PageOrientation.Landscape })
    editor.zyl_enterText('two')
    finishLayout(editor.document)
    const atCaret = state()
    expect([atCaret.page, atCaret.width]).toEqual([1, 297])
    // Shift+Home selects within the second page, while selecting everything begins on the first.
    // The rulers must stay with the second page in both cases.
    for (const select of [() => pressShiftHome(editor), () => editor.zyl_selectAll()]) {
      select()
      expect(state()).toMatchObject({ page: 1, width: 297, edges: atCaret.edges, text: atCaret.text })
    }
  })

  test('in right-to-left text, the handle on the right moves the beginning of the lines', () => {
    const { editor, state, dragAcross } = rulersOn('one')
    editor.zyl_setParagraphProperty('rightToLeft', true)
    const { right } = state().text
    dragAcross([right, 6], right - 20)
    const [line] = editor.document.paragraphs[0]!.lines
    // Lines begin on the right here, so the right end of the range is where the text starts.
    expect(line!.ranges[0]!.xEnd).toBeCloseTo(right - 20)
  })

  test('shows and changes the text and the table of a box at the position of the box', () => {
    const { editor, state, dragAcross, dragDown } = rulersOn('one')
    editor.AddShapeOnCurrentPage('rect')
    editor.zyl_enterText('two')
    const [box] = allDrawings(editor.document)
    // The text lies inside the box, with a distance to its sides, so the rulers use positions on
    // the page and not relative to the box.
    expect(state().text.left).toBeGreaterThan(box!.x)
    expect(state().text.right).toBeLessThan(box!.x + box!.width)
    const text = containerOf(getCurrentParagraph(editor.document)?.parent)!
    runAction(editor.document, DocumentAction.InsertTable, () => addInlineTable(text, 2, 2))
    // Reads the table again at each call, and fails clearly if the rulers show something else.
    const table = () => {
      const { context } = state()
      if (context.kind !== RULER_OBJECT_TYPE_TABLE) throw new Error('The cursor is in no table')
      return context.table
    }
    const { x, columns, rows } = table()
    // `columns` contains widths and `rows` contains tops with heights, so both borders are
    // computed as sums.
    const [border, bottom] = [x + columns[0]!, rows[1]!.top + rows[1]!.height]
    dragAcross([border, 3], border + 5)
    dragDown(bottom, bottom + 6)
    // Dragging the inner border widens the first column by 5 and leaves the table's left edge in
    // place.
    expect(table().x).toBeCloseTo(x)
    expect(table().columns[0]).toBeCloseTo(columns[0]! + 5)
    expect(table().rows[1]!.height).toBeCloseTo(rows[1]!.height + 6)
  })
})

test("in a footnote, the rulers don't show the table that contains its reference", () => {
  const { editor, state } = rulersOn('one')
  runAction(editor.document, DocumentAction.InsertTable, () => addInlineTable(editor.document.body, 2, 2))
  expect(state().context.kind).toBe(RULER_OBJECT_TYPE_TABLE)
  // The reference stays in the table's cell, but the cursor moves into the footnote, and the
  // rulers follow the cursor.
  editor.zyl_addFootnote()
  expect(state().context.kind).not.toBe(RULER_OBJECT_TYPE_TABLE)
})
