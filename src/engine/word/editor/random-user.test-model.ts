/*
 * Simulates a user of the text document editor: each named action draws its choices from the
 * passed random source and carries them out on the editor. Actions that only move the cursor or
 * selection are kept apart from those that change the document, so a caller can mix the two. They
 * reach the editor by several routes: keys, finger presses, typed input, editor commands, and in a
 * few cases document functions wrapped in `runAction`. An action may return a promise, which the
 * type `Tap` hides behind `unknown`, so a caller has to await results before relying on them.
 */
import type { Random } from '../../../../test/random'
import type { TestPhone } from '../../../../test/phone'
import { c_oZylFill, c_oZylStrokeType } from '../../common/base/constants/drawing-codes'
import { c_oZylEDocProtect } from '../../common/base/constants/document-protection'
import { cursorInfoAt, pointerDown, pointerMove, pointerUp } from '../../common/drawing/control/controller'
import {
  zyl_CFillSolid,
  zyl_CImgProperty,
  zyl_CShapeFill,
  zyl_CShapeProperty,
} from '../../common/drawing/control/commands/interface-records'
import { zyl_CColor } from '../../common/drawing/format/interface-colors'
import { zyl_CStroke } from '../../common/drawing/format/stroke-conversion'
import type { PagePoint } from '../../common/page/view-port'
import { addCommentMarks } from '../blocks/comment-commands'
import { runAction } from '../document/actions'
import { enterHeaderFooter, leaveToBody } from '../document/commands/header-footer-commands'
import { DocumentAction } from '../document/document-dfh'
import { pressKey } from '../document/document-keys'
import { settingFields } from '../document/document-settings'
import { listPresets } from '../document/list-preset-names'
import { selectOnly } from '../drawings/drawing-selection'
import { drawingsOf } from '../drawings/drawings-manager'
import { insertPictures } from '../drawings/insert-drawing'
import { PageOrientation } from '../sections/section-settings'
import { WrapKind } from '../text/floating/paragraph-drawing'
import { BreakKind } from '../text/item-contract'
import { DocComment, DocCommentData } from '../text/marks/doc-comment'
import { Jc } from '../text/props/paragraph-props'
import './registrations'
import type { WordEditor } from './word-editor'

/** Performs one action of a user. */
export type Tap = (editor: WordEditor, random: Random, phone: TestPhone) => unknown

/**
 * Ends with a space so that repeated copies join as separate words. The `replaceAll` and `replace`
 * actions search for pieces of this text, such as "words" and "line", so rewording it changes how
 * often they find something.
 */
const text = 'Some words, which take more than a line when they stand often enough on it. '

/**
 * Modifiers that are left out count as not pressed, and the meta key is never pressed.
 */
const press = ({ document }: WordEditor, key: string, { ctrl = false, shift = false } = {}): boolean =>
  pressKey(document, { key, ctrlKey: ctrl, shiftKey: shift, metaKey: false })

/**
 * Base for the pointer records in `touch`, which overrides the number of clicks, and `isPressed`
 * on release.
 */
const finger = { button: 'left', clickCount: 1, ctrl: false, shift: false, isFinger: true, isPressed: true } as const

/**
 * Picks a point on one of the first four pages, which keeps long documents from spreading the
 * actions too thinly. Squaring the vertical share pulls points upwards: a draw of 0.5 lands at a
 * quarter of the height, a draw of 0.9 at 0.81 of it.
 */
function pointOn({ document }: WordEditor, random: Random): PagePoint {
  const page = random.below(Math.min(document.pages.length, 4))
  // If there is no page at that index, as with an empty list of pages, the page size of the last
  // section is used.
  const { width, height } = document.pages[page] ?? document.lastSection.pageSize
  // Most text is near the top of a page.
  return { x: random.next() * width, y: random.next() ** 2 * height, page }
}

/** Presses on a drawing or text with a finger, moves it to the other points and releases it. */
function touch(editor: WordEditor, presses: number, first: PagePoint, ...others: readonly PagePoint[]): void {
  const manager = drawingsOf(editor.document)!
  const pointer = { ...finger, clickCount: presses }
  // A manager that is busy gets the press wherever it lands. An idle one gets it only if there is
  // something to act on at the first point.
  const isOnDrawing = !manager.isIdle || cursorInfoAt(manager, pointer, first.x, first.y, first.page) !== undefined
  // When the drawings don't take the press, control falls through and the same gesture goes to the
  // text instead.
  if (isOnDrawing && pointerDown(manager, pointer, first.x, first.y, first.page)) {
    for (const { x, y, page } of others) pointerMove(manager, pointer, x, y, page)
    // The finger is lifted where it last was, which is the first point if it never moved.
    const { x, y, page } = others.at(-1) ?? first
    pointerUp(manager, { ...pointer, isPressed: false }, x, y, page)
    return
  }
  editor.pointer.down(first, { presses })
  for (const point of others) editor.pointer.move(point)
  editor.pointer.up()
}

/**
 * The offsets lean to the right and downwards: x changes by -30 to 49 and y by -20 to 39. From x =
 * 100 the result lies between 70 and 149. The page stays the same, and nothing keeps the point
 * within its edges.
 */
const near = ({ x, y, page }: PagePoint, random: Random): PagePoint => ({
  x: x + random.below(80) - 30,
  y: y + random.below(60) - 20,
  page,
})

/** Actions that move the cursor or change the selection. */
export const moves = {
  arrows(editor, random) {
    const keys = ['ArrowLeft', 'ArrowRight', 'ArrowUp', 'ArrowDown', 'Home', 'End', 'PageUp', 'PageDown'] as const
    // Drawn once, so that all presses of one action share them, as when a user holds Shift while
    // pressing several arrows.
    const modifiers = { ctrl: random.below(3) === 0, shift: random.below(3) === 0 }
    // The count runs down to zero inclusive, so there are one to four presses, each with a newly
    // picked key.
    for (let count = random.below(4); count >= 0; count--) press(editor, random.pick(...keys), modifiers)
  },
  // Repeating the 1 makes single presses more frequent than double and triple ones.
  tap: (editor, random) => touch(editor, random.pick(1, 1, 1, 2, 3), pointOn(editor, random)),
  drag(editor, random) {
    // Both later points are taken near the start, not near each other, so the finger can also turn
    // back.
    const from = pointOn(editor, random)
    touch(editor, 1, from, near(from, random), near(from, random))
  },
  selectAll: editor => editor.zyl_selectAll(),
  selectDrawing(editor, random) {
    const manager = drawingsOf(editor.document)!
    const drawings = manager.owner.getDrawings()
    // Without drawings the index finds nothing, and the selection stays as it is.
    const drawing = drawings[random.below(drawings.length)]
    if (drawing) selectOnly(manager, drawing)
  },
  selectTablePart: (editor, random) => editor.zyl_selectTablePart(random.pick(0, 1, 2, 3)),
  escape: editor => press(editor, 'Escape'),
  header: ({ document }, random) =>
    enterHeaderFooter(document, random.below(Math.min(document.pages.length, 3)), random.pick('header', 'footer')),
  body: ({ document }) => leaveToBody(document),
} satisfies Readonly<Record<string, Tap>>

/**
 * `null` is among the choices so that the actions for text, paragraphs, cells and borders also
 * pass "no color".
 */
const colors = [null, [255, 0, 0], [0, 100, 0]] as const
/**
 * A coin toss, used both for values that are on or off and for choosing between two branches.
 */
const isOn = (random: Random): boolean => random.below(2) === 0

/**
 * `satisfies` gives the parameters of each action their types and still keeps the exact action
 * names as keys, which a type annotation would widen to any string.
 */
const typing = {
  type(editor, random) {
    const { input } = editor
    const typed = random.pick('a', 'word ', '1. ', '* ', 'x.', '"y" ', '(c) ', ' -- ', 'http://a.example ')
    // Each letter is a call of its own, as with real typing, so code that reacts to a single
    // letter runs in between: "word " makes five calls.
    for (const letter of typed) input.replaceAroundCaret(0, 0, letter, 0)
  },
  compose(editor, random) {
    for (const [index, letter] of Array.from(random.pick('at', 'word')).entries()) {
      // The last argument grows with the composed text, 1 and then 2 for "at", while finished
      // typing passes 0.
      editor.input.replaceAroundCaret(0, 0, letter, index + 1)
    }
    // About half of the compositions stay open, so the next action has to cope with one that is
    // still running.
    if (isOn(random)) editor.input.endComposition()
  },
  correct: (editor, random) =>
    editor.input.replaceAroundCaret(random.below(5), random.below(2), random.pick('', 'so'), 0),
  // The choices range from a single letter to nine copies, which are 684 characters. The one with
  // a line break covers text of several paragraphs.
  text: (editor, random) => editor.zyl_enterText(random.pick('x', text, `${text}\n${text}${text}`, text.repeat(9))),
  enter: editor => press(editor, 'Enter'),
  remove: (editor, random) => press(editor, random.pick('Backspace', 'Delete'), { ctrl: isOn(random) }),
  removeSelected: editor => editor.zyl_removeSelected(),
  tab: (editor, random) => press(editor, 'Tab', { shift: isOn(random) }),
  break: (editor, random) => editor.zyl_addBreak(random.pick(BreakKind.Page, BreakKind.Line, BreakKind.Column)),
} satisfies Readonly<Record<string, Tap>>

const formatting = {
  flag: (editor, random) =>
    editor.zyl_setTextProperty(
      random.pick('bold', 'italic', 'underline', 'strikeout', 'superscript', 'subscript', 'allCaps', 'smallCaps'),
      isOn(random),
    ),
  font: (editor, random) => editor.zyl_setTextProperty('fontName', random.pick('Arimo', 'Tinos')),
  color: (editor, random) => editor.zyl_setTextProperty(random.pick('color', 'highlight'), random.pick(...colors)),
  // Gives -1, 0 or 1, so spacing can also become tighter.
  letterSpacing: (editor, random) => editor.zyl_setTextProperty('letterSpacing', random.below(3) - 1),
  fontSize: (editor, random) => editor.zyl_changeFontSize(isOn(random)),
  clear: editor => editor.zyl_clearFormatting(),
  alignment: (editor, random) => editor.zyl_toggleAlignment(random.pick(Jc.Left, Jc.Center, Jc.Right, Jc.Justify)),
  style: (editor, random) => editor.zyl_setParagraphStyle(random.pick('heading 1', 'heading 2', 'Title', 'Normal')),
  // Spreads the preset names from the shared lists, so presets added there are tried without a
  // change here.
  list: (editor, random) =>
    editor.zyl_setList(random.pick('', ...listPresets.bullets, ...listPresets.numbers, ...listPresets.levels)),
  indent: (editor, random) => editor.zyl_changeIndent(isOn(random)),
  paragraph: (editor, random) =>
    editor.zyl_setParagraphProperty(
      random.pick('keepNext', 'keepLines', 'pageBreakBefore', 'widowControl', 'contextualSpacing', 'rightToLeft'),
      isOn(random),
    ),
  spacing: (editor, random) =>
    editor.zyl_setParagraphProperty(
      random.pick('spaceBefore', 'spaceAfter', 'leftIndent', 'firstLineIndent'),
      random.below(9),
    ),
  background: (editor, random) => editor.zyl_setParagraphProperty('background', random.pick(...colors)),
  /** Changes a value several times while a button is held down. */
  held(editor, random) {
    // The phases have to enclose the changes: "start" comes first, then one to four values, and
    // "off" ends the preview within the same action, so that the next action doesn't run inside
    // it.
    editor.zyl_setPreviewPhase('start')
    for (let count = random.below(4); count >= 0; count--)
      editor.zyl_setParagraphProperty('leftIndent', random.below(9))
    editor.zyl_setPreviewPhase('off')
  },
} satisfies Readonly<Record<string, Tap>>

const tables = {
  // The first number is the columns and the second the rows, so this adds one or three columns
  // with two or four rows.
  table: (editor, random) =>
    editor.zyl_addTable(random.pick(1, 3), random.pick(2, 4), random.pick(undefined, 'Table Grid', 'Grid Table 4')),
  rows: (editor, random) => editor.zyl_addTableRows(random.pick('before', 'after')),
  columns: (editor, random) => editor.zyl_addTableColumns(random.pick('before', 'after')),
  removeRows: editor => editor.zyl_removeTableRows(),
  removeColumns: editor => editor.zyl_removeTableColumns(),
  removeTable: editor => editor.zyl_removeTable(),
  merge: editor => editor.zyl_mergeTableCells(),
  split: (editor, random) => editor.zyl_splitTableCell(random.pick(1, 2), random.pick(1, 2, 3)),
  look: (editor, random) => editor.zyl_setTableLook(random.pick('FirstRow', 'LastColumn', 'BandedRows'), isOn(random)),
  tableStyle: (editor, random) => editor.zyl_setTableStyle(random.pick('Table Grid', 'Grid Table 4')),
  cellBackground: (editor, random) => editor.zyl_setTableProperty('background', random.pick(...colors)),
  borders: (editor, random) =>
    editor.zyl_setTableProperty('borders', {
      lines: random.pick(['top'], ['left', 'right'], ['horizontal', 'vertical', 'top', 'right', 'bottom', 'left']),
      color: random.pick(...colors),
      width: 1,
    }),
  tableProperty: (editor, random) =>
    editor.zyl_setTableProperty(random.pick('fitsContent', 'repeatsHeading', 'hasTextAround'), isOn(random)),
  tableAlignment: (editor, random) =>
    editor.zyl_setTableProperty('alignment', random.pick(Jc.Left, Jc.Center, Jc.Right)),
  formula: (editor, random) => editor.zyl_setTableFormula(random.pick('=1+2', '=SUM(ABOVE)')),
} satisfies Readonly<Record<string, Tap>>

const pages = {
  sectionBreak: (editor, random) =>
    editor.zyl_addSectionBreak(random.pick('nextPage', 'continuous', 'evenPage', 'oddPage')),
  setColumns: (editor, random) => editor.zyl_setColumns({ num: random.pick(1, 2, 3), space: 5 }),
  orientation: (editor, random) =>
    editor.zyl_setPageSetup({ orientation: random.pick(PageOrientation.Landscape, PageOrientation.Portrait) }),
  // The small page is half as wide and half as high as the large one, so switching between them
  // forces the text to be laid out anew.
  pageSize: (editor, random) =>
    editor.zyl_setPageSetup(random.pick({ width: 101.6, height: 152.4 }, { width: 203.2, height: 304.8 })),
  // Changes one side at a time, to 12.7, 25.4 or 38.1. Repeated picks can add up: 38.1 on both
  // sides of a page 101.6 wide leaves 25.4 for the text.
  margins: (editor, random) =>
    editor.zyl_setPageSetup({ [random.pick('left', 'top', 'right', 'bottom')]: 12.7 * (1 + random.below(3)) }),
  lineNumbers: (editor, random) =>
    editor.zyl_setLineNumbers(random.pick('document', 'fromHere'), random.pick(undefined, { countBy: 1 })),
  pageNumber: (editor, random) =>
    editor.zyl_addPageNumber(random.pick('header', 'footer'), random.pick(Jc.Left, Jc.Center, Jc.Right)),
  pageNumberHere: editor => editor.zyl_addPageNumberAtCursor(),
  startPage: (editor, random) => editor.zyl_SetSectionStartPage(random.pick(-1, 0, 5)),
  firstPage: (editor, random) => editor.HeadersAndFooters_DifferentFirstPage(isOn(random)),
  oddAndEven: (editor, random) => editor.HeadersAndFooters_DifferentOddandEvenPage(isOn(random)),
  likePrevious: (editor, random) => editor.HeadersAndFooters_LinkToPrevious(isOn(random)),
  footnote: (editor, random) => editor.zyl_addFootnote(random.pick('*', undefined)),
  endnote: editor => editor.zyl_addEndnote(),
  watermark: (editor, random) => editor.zyl_setWatermark(random.pick({ text: 'Draft' }, undefined)),
} satisfies Readonly<Record<string, Tap>>

const references = {
  link: (editor, random) =>
    editor.zyl_addHyperlink({ address: 'http://a.example', text: random.pick('link', undefined) }),
  changeLink(editor, random) {
    const { link } = editor.zyl_getSelectionFormat()
    // Needs a link at the selection and does nothing otherwise.
    if (!link) return
    // "place" is a name that `bookmark` adds and `removeBookmark` takes away, so the link may
    // point to a bookmark that exists or to one that doesn't.
    if (isOn(random)) editor.zyl_changeHyperlink({ link: link.link, anchor: 'place' })
    else editor.zyl_removeHyperlink(link)
  },
  bookmark: (editor, random) => editor.zyl_addBookmark(random.pick('place', 'other')),
  removeBookmark: editor => editor.zyl_removeBookmark('place'),
  contents: (editor, random) => editor.zyl_AddTableOfContents(random.pick(null, 'Contents')),
  updateContents: (editor, random) => editor.zyl_updateTableOfContents(isOn(random)),
  removeContents: editor => editor.zyl_removeTableOfContents(),
  updateFields: editor => editor.zyl_updateFields(),
  comment({ document }) {
    const comment = new DocComment(new DocCommentData({ Text: 'Why?' }))
    runAction(document, DocumentAction.InsertText, () => {
      // The comment joins the document only if its marks could be placed, so no comment is stored
      // without a place in the text.
      if (addCommentMarks(document, comment.id)) document.comments.add(comment)
    })
  },
} satisfies Readonly<Record<string, Tap>>

const review = {
  track: ({ document }, random) =>
    runAction(document, DocumentAction.Protection, () => settingFields.trackRevisions.set(document, isOn(random))),
  // Returns the promise of the command. It resolves to false when the change is refused, so a
  // caller sees no exception in that case.
  protect: (editor, random) =>
    editor.zyl_changeProtection(random.pick(c_oZylEDocProtect.TrackedChanges, c_oZylEDocProtect.None), ''),
  accept: editor => editor.zyl_AcceptAllChanges(),
  reject: editor => editor.zyl_RejectAllChanges(),
  // Replacing "x" by "xx" puts the searched text into the new text, so a replacement that searched
  // its own output again would never end.
  replaceAll: (editor, random) =>
    editor.zyl_replaceText({ text: random.pick('words', 'e ', 'x') }, random.pick('', 'signs', 'xx'), true),
  replace: (editor, random) =>
    editor.zyl_replaceText({ text: random.pick('line', 'o') }, random.pick('', 'row'), false),
} satisfies Readonly<Record<string, Tap>>

/**
 * One object is shared by all fills and pens made here, so code that receives it must not modify
 * it.
 */
const blue = new zyl_CColor(0, 0, 255)

const drawings = {
  shape: (editor, random) => editor.AddShapeOnCurrentPage(random.pick('rect', 'ellipse', 'textRect', 'line')),
  picture({ document }, random) {
    // The heights 40 and 300 against a width of 90 give one flat and one tall picture.
    const image = { src: random.pick('a.png', 'b.png'), Image: { width: 90, height: random.pick(40, 300) } }
    runAction(document, DocumentAction.Drawings, () => insertPictures(drawingsOf(document)!, [image]))
  },
  wrap(editor, random) {
    const isInline = random.below(4) === 0
    // Built even if the picture becomes inline, so the action takes the same draws from the random
    // source either way.
    const floating = {
      IsInline: false,
      BehindText: isOn(random),
      WrapKind: random.pick(WrapKind.None, WrapKind.Square, WrapKind.Tight, WrapKind.TopAndBottom),
    }
    editor.zyl_setGraphicObjectProps(Object.assign(new zyl_CImgProperty(), isInline ? { IsInline: true } : floating))
  },
  order: (editor, random) =>
    editor.zyl_setGraphicObjectProps(
      Object.assign(new zyl_CImgProperty(), { Order: random.pick('front', 'forward', 'backward', 'back') }),
    ),
  // Sets only the width, from 10 to 69, and leaves the height to the command.
  size: (editor, random) =>
    editor.zyl_setGraphicObjectProps(Object.assign(new zyl_CImgProperty(), { Width: 10 + random.below(60) })),
  look(editor, random) {
    const fill = Object.assign(new zyl_CShapeFill(), {
      type: c_oZylFill.FILL_TYPE_SOLID,
      fill: Object.assign(new zyl_CFillSolid(), { color: blue }),
    })
    const type = random.pick('star5', 'ellipse')
    // Passes either the fill or the type, never both, so each is also tried as a change that
    // leaves the other unset.
    const shape = Object.assign(new zyl_CShapeProperty(), random.pick({ fill }, { type }))
    editor.zyl_setGraphicObjectProps(Object.assign(new zyl_CImgProperty(), { ShapeProperties: shape }))
  },
  removeDrawing: editor => editor.zyl_removeSelectedDrawings(),
  group: editor => editor.zyl_groupDrawings(),
  ink(editor, random) {
    const pen = Object.assign(new zyl_CStroke(), { type: c_oZylStrokeType.STROKE_COLOR, width: 1, color: blue })
    // Drawing mode has to be on before the touch and is ended after it, otherwise later touches
    // would still be taken as ink.
    editor.zyl_StartDrawInk(pen)
    const from = pointOn(editor, random)
    touch(editor, 1, from, near(from, random), near(from, random))
    editor.zyl_StopInkDrawer()
  },
  erase(editor, random) {
    editor.zyl_StartInkEraser()
    const from = pointOn(editor, random)
    touch(editor, 1, from, near(from, random), near(from, random))
    // The eraser is ended by the same call as the pen.
    editor.zyl_StopInkDrawer()
  },
  removeInk: editor => editor.zyl_RemoveAllInks(),
} satisfies Readonly<Record<string, Tap>>

/**
 * Leaves out closing tags that HTML allows to be omitted, and nests a list inside an item. In the
 * table both rows fill three columns: 1 + 2 through `colspan`, then three single cells.
 */
const fromOutside = [
  '<h1>Title</h1><p>One <b>bold</b> <i>word</i></p><ul><li>a<li>b<ol><li>c</ol></ul>',
  '<table><tr><td>1<td colspan=2>2<tr><td>3<td>4<td>5</table>',
  '<p style="text-align:center;color:red">red</p>',
  '<span>word</span>',
] as const

const clipboard = {
  copy: editor => editor.zyl_Copy(),
  cut: editor => editor.zyl_Cut(),
  paste: editor => editor.zyl_Paste(),
  pasteAgain: (editor, random) => editor.zyl_SpecialPaste(random.pick('keepTextOnly', 'sourceFormatting')),
  // The content must be on the phone's clipboard before the paste reads it. The result of the
  // paste is returned so that a caller can wait for it.
  pasteFromOutside(editor, random, phone) {
    if (isOn(random)) phone.copy('html', random.pick(...fromOutside))
    else phone.copy('text', random.pick('plain', 'one\ntwo\n'))
    return editor.zyl_Paste()
  },
} satisfies Readonly<Record<string, Tap>>

/** Actions that change the document, as offered by the screens. */
export const changes = {
  ...typing,
  ...formatting,
  ...tables,
  ...pages,
  ...references,
  ...review,
  ...drawings,
  ...clipboard,
} satisfies Readonly<Record<string, Tap>>
