/*
 * Runs random sequences of editor commands on a small presentation and checks what must hold after
 * any mixture of them. The table of actions supplies the steps, and a generator seeded by the test
 * number picks them, so the list of names printed on failure can be replayed with the same seed.
 * Each history state is remembered with the file it produces, and undo and redo must lead back to
 * the same bytes. At the end the result is written and read again, and the recorded changes are
 * loaded into a second editor that starts from the same slides.
 */
import { expect, test } from 'vitest'
import { installTestFonts } from '../../../../test/fonts'
import { Random } from '../../../../test/random'
import { loadChanges } from '../../common/base/co-editing/load-changes'
import { changeBytes } from '../../common/base/history/sent-changes'
import { platform } from '../../common/base/platform'
import { resetEngine } from '../../common/base/reset-engine'
import { readPptyFile, writePptyFile } from '../../common/binary/slide/ppty-file'
import { ClipboardDataType, CopiedData } from '../../common/clipboard/clipboard-kinds'
import { clearSelection, selectDrawing } from '../../common/drawing/control/selection/selection'
import { startTextEditOfSelection } from '../../common/drawing/control/text/text-editing'
import { textOf } from '../../common/drawing/control/text/text-target'
import { standardPalette } from '../../common/drawing/format/interface-colors'
import { zyl_CFillSolid, zyl_CShapeFill } from '../../common/drawing/control/commands/interface-records'
import { c_oZylFill } from '../../common/base/constants/drawing-codes'
import { moveCursorToEnd } from '../../word/blocks/container-cursor'
import { selectAll } from '../../word/blocks/container-selection'
import { Jc } from '../../word/text/props/paragraph-props'
import { insertPictures } from '../model/commands/place-objects'
import { changeComment, getAllComments, insertComment } from '../model/comments/comment-commands'
import { CSlideCommentData } from '../model/comments/slide-comment'
import { selectPages } from '../model/current-page'
import { notesForEditing } from '../model/notes-draft'
import { CPresentation } from '../model/presentation'
import { removePresentationSelection } from '../model/selection-states'
import type { PresentationEditor } from './presentation-editor'
import './registrations'
import { describeSlides, editorWithSlides } from './slides.test-model'

/**
 * The result may be a promise, which the test awaits before it checks anything.
 */
type Tap = (editor: PresentationEditor, random: Random) => unknown

/**
 * Shared by the copy and paste actions, and reset for each seed so that no run depends on an
 * earlier one.
 */
let clip = ''

const fill = (random: Random): zyl_CShapeFill =>
  Object.assign(new zyl_CShapeFill(), {
    type: c_oZylFill.FILL_TYPE_SOLID,
    fill: Object.assign(new zyl_CFillSolid(), { color: standardPalette()[random.below(10)] }),
  })

/**
 * The keys are the names printed on failure, and `moves` refers to them. Their order matters: the
 * test draws one random number per key, so adding or reordering actions changes what every seed
 * does.
 */
const taps: Readonly<Record<string, Tap>> = {
  // Gives 0 to 3 while the test starts with three slides, so the index can also lie just past the
  // last slide.
  goTo: (editor, random) => editor.zyl_goToSlide(random.below(4)),
  // Each page is picked with a chance of one in three, so the selection can also be empty or have
  // gaps.
  select: ({ presentation }, random) =>
    selectPages(
      presentation,
      presentation.pages.filter(() => random.below(3) === 0),
    ),
  deselect: ({ presentation }) => removePresentationSelection(presentation),
  masters: (editor, random) => editor.zyl_setMasterView(random.below(3) === 0),

  // The old selection is cleared first, then each drawing joins with a chance of one in three;
  // often several or none end up selected.
  selectDrawings({ drawings }, random) {
    if (!drawings) return
    clearSelection(drawings)
    for (const drawing of drawings.owner.getDrawings(0)) {
      if (random.below(3) === 0) selectDrawing(drawings, drawing, 0)
    }
  },
  // On a page without drawings the lookup in the empty array gives undefined, and the action does
  // nothing.
  enterText({ drawings }, random) {
    const pageDrawings = drawings?.owner.getDrawings(0) ?? []
    const drawing = pageDrawings[random.below(pageDrawings.length)]
    if (!drawings || !drawing) return
    clearSelection(drawings)
    selectDrawing(drawings, drawing, 0)
    const text = textOf(drawing)
    // A drawing that has no text yet goes through the command that starts text editing. One that
    // has text is made active directly, with either all of its text selected or the cursor at the
    // end.
    if (!text) return void startTextEditOfSelection(drawings)
    drawings.activeText = drawing
    if (random.below(2) === 0) selectAll(text)
    else moveCursorToEnd(text)
  },
  all: editor => editor.zyl_selectAll(),

  type: (editor, random) => editor.zyl_enterText(['x', 'more words', 'a\nb'][random.below(3)]!),
  insert: editor => editor.zyl_insertText('put in', { hasSmartSpacing: true }),
  removeSelected: editor => editor.zyl_removeSelected(),
  bold: (editor, random) => editor.zyl_setTextProperty('bold', random.below(2) === 0),
  color: (editor, random) => editor.zyl_setTextProperty('color', random.below(3) === 0 ? null : [200, 10, 20]),
  size: editor => editor.zyl_changeFontSize(true),
  clear: editor => editor.zyl_clearFormatting(),
  align: (editor, random) => editor.zyl_toggleAlignment([Jc.Left, Jc.Center, Jc.Right][random.below(3)]!),
  spacing: editor => editor.zyl_setParagraphProperty('lineSpacing', 1.5),
  list: (editor, random) => editor.zyl_setList(['', '•', '1.', 'a)'][random.below(4)]!),
  indent: (editor, random) => editor.zyl_changeIndent(random.below(3) > 0),
  shape: (editor, random) => editor.AddShapeOnCurrentPage(['rect', 'textRect', 'line'][random.below(3)]!),
  picture: editor => insertPictures(editor.presentation, ['a.png']),
  removeDrawings: editor => editor.zyl_removeSelectedDrawings(),
  group: editor => editor.zyl_groupDrawings(),
  ungroup: editor => editor.zyl_ungroupDrawings(),
  alignDrawings: editor => editor.zyl_alignDrawings('left', 10),
  distribute: editor => editor.zyl_distributeDrawings('x', 'page'),
  table: (editor, random) => editor.zyl_addTable(1 + random.below(4), 1 + random.below(4)),
  tableRows: (editor, random) => editor.zyl_addTableRows(random.below(2) === 0 ? 'before' : 'after'),
  tableColumns: (editor, random) => editor.zyl_addTableColumns(random.below(2) === 0 ? 'before' : 'after'),
  fewerRows: editor => editor.zyl_removeTableRows(),
  fewerColumns: editor => editor.zyl_removeTableColumns(),
  merge: editor => editor.zyl_mergeTableCells(),
  split: editor => editor.zyl_splitTableCell(2, 2),
  equalRows: editor => editor.zyl_distributeTableRows(),
  cellColor: editor => editor.zyl_setTableProperty('background', [1, 200, 3]),
  tableLook: (editor, random) => editor.zyl_setTableLook('FirstColumn', random.below(2) === 0),
  tableStyle: editor => editor.zyl_setTableStyle('Table Bands 2'),
  link: editor => editor.zyl_addHyperlink({ address: 'https://example.org', text: 'there' }),
  slideLink: editor => editor.zyl_addHyperlink({ address: 'ppaction://hlinksldjumpslide1' }),
  unlink: editor => editor.zyl_removeHyperlink(),
  // The new text contains the searched one, so replaced text still matches later on: "Two" can
  // become "Twoo" and grow again.
  replace: (editor, random) => editor.zyl_replaceText({ text: 'o' }, 'oo', random.below(2) === 0),
  date: editor => editor.zyl_insertDateTime({ type: 'datetime3' }),

  comment: ({ presentation }, random) =>
    insertComment(
      presentation,
      new CSlideCommentData({ text: 'why?', userId: '1', userName: ['Ann', 'Bob'][random.below(2)] }).share(),
      random.below(4) === 0,
    ),
  // Replaces the data of the first comment with a copy that has one more reply. Neither the
  // existing data nor its array of replies is changed in place.
  answer({ presentation }) {
    const [comment] = getAllComments(presentation)
    if (!comment) return
    const replies = [...comment.replies, new CSlideCommentData({ text: 'so', userId: '2', userName: 'Cid' }).share()]
    changeComment(presentation, comment.id, Object.assign(comment.data.copy(), { replies }).share())
  },
  // The notes are prepared before the focus can move to them. Without a current slide the focus
  // goes to the slide.
  notes({ presentation }, random) {
    const { currentSlide } = presentation
    if (currentSlide) notesForEditing(currentSlide)
    presentation.focus = currentSlide && random.below(2) === 0 ? 'notes' : 'slide'
  },
  effect: (editor, random) => editor.zyl_addAnimation(1 + random.below(2), 10),
  thumbnails: ({ presentation }, random) => (presentation.focus = random.below(2) === 0 ? 'thumbnails' : 'slide'),
  // Keeps the earlier clipboard if the selection gives no internal data, so that later pastes
  // still have something to insert.
  copy(editor) {
    const copied = new CopiedData()
    editor.fillCopyData(copied, ClipboardDataType.Internal)
    clip = copied.internal ?? clip
  },
  paste: editor => editor.pasteData(ClipboardDataType.Internal, clip),
  pasteText: editor => editor.pasteData(ClipboardDataType.Text, 'pasted\nlines'),
  cut: editor => editor.completeCut(),

  add: (editor, random) => editor.AddSlide(random.below(2) === 0 ? undefined : random.below(10)),
  duplicate: editor => editor.zyl_duplicateSlides(),
  remove: editor => editor.zyl_removeSlides(),
  move: (editor, random) => editor.zyl_moveSlides(random.below(2) === 0 ? 'up' : 'down'),
  layout: (editor, random) => editor.zyl_setSlideLayout(random.below(9)),
  addLayout: editor => editor.zyl_addLayout(),
  preserve: (editor, random) => editor.zyl_setMastersPreserve(random.below(2) === 0),
  // Gives -2 to 7, which covers both themes in the presentation (below 0) and built-in ones (0 or
  // more).
  theme: (editor, random) => editor.zyl_setTheme(random.below(10) - 2),
  colors: (editor, random) => editor.zyl_setColorScheme(random.below(8)),
  slideSize: (editor, random) => editor.zyl_setSlideSize(100 + random.below(300), 100 + random.below(200)),
  // One time in three no fill is passed, which brings back the background of the layout or master.
  background: (editor, random) => editor.zyl_setSlideBackground(random.below(3) === 0 ? undefined : fill(random)),
  backgrounds: editor => editor.zyl_applyBackgroundToAll(),
  transition: (editor, random) => editor.zyl_setSlideTransition({ type: 1, duration: random.below(3) * 500 }),
  transitions: editor => editor.zyl_applyTransitionToAll(),
  footer: (editor, random) =>
    editor.zyl_setHeaderFooter(
      {
        hasSlideNumber: random.below(2) === 0,
        footer: random.below(2) === 0 ? 'below' : undefined,
        dateTime: random.below(2) === 0 ? { type: 'datetime3' } : undefined,
      },
      random.below(2) === 0,
    ),
}

/** Actions that change the selection or the clipboard, so that other actions are tried in different situations. */
const moves = ['goTo', 'select', 'copy', 'selectDrawings', 'enterText', 'enterText']

/**
 * Returns the file as a string with one character per byte, so equal strings mean equal files and
 * the bytes can be restored from it. The document properties are cleared first, in the
 * presentation itself, so that they cannot make two otherwise equal files differ.
 */
function fileOf(presentation: CPresentation): string {
  presentation.coreProps.props = presentation.coreProps.props.copy().clear().share()
  return Buffer.from(writePptyFile(presentation)).toString('latin1')
}

test.each(Array.from({ length: 12 }, (_, seed) => seed))(
  'seed %i: random edits can be undone, redone, sent to other users and saved',
  async seed => {
    // Called once for the editing user and once for the receiving one. Both must begin with the
    // same slides, because the recorded changes are applied on top of them. The fixed clock keeps
    // inserted dates from depending on when the test runs.
    const start = async (): Promise<PresentationEditor> => {
      resetEngine()
      installTestFonts('gg')
      platform.now = () => 1_700_000_000_123
      return editorWithSlides(['One', 'text'], ['Two', 'more'], ['Three', ''])
    }
    const editor = await start()
    const { presentation, history } = editor
    // Agrees at once when the editor asks about removing masters, since no user is there to
    // answer.
    editor.zyl_registerCallback('zyl_onRemoveUnpreserveMasters', answer => answer(true))
    const random = new Random(seed)
    clip = ''
    const states = new Map([[history.currentState, fileOf(presentation)]])
    const done: string[] = []
    // A state seen before must give the same file as it did then; a new state has nothing to
    // compare with and passes. The current page must also be the one at the current index.
    const check = (): void => {
      const known = states.get(history.currentState)
      expect(known === undefined || known === fileOf(presentation), done.join()).toBe(true)
      const { pages, currentPage, currentIndex } = presentation
      expect(pages[currentIndex], done.join()).toBe(currentPage)
    }
    const undoAll = (): void => {
      while (history.canUndo()) {
        editor.zyl_undo()
        check()
      }
    }
    const redoAll = (): void => {
      while (history.canRedo()) {
        editor.zyl_redo()
        check()
      }
    }
    // Only some kinds of changes are used, so that these are combined more often.
    const kinds = Object.keys(taps).filter(() => random.below(4) === 0)
    for (let step = 0; step < 80; step++) {
      // One step in three comes from `moves`. There `enterText` fills two of six places, so at
      // least one step in nine enters text.
      const from = random.below(3) === 0 ? moves : kinds
      const name = from[random.below(from.length)]!
      // Remembered to check that an action adds at most one entry to the history, so that a single
      // undo takes back all of it.
      const { index } = history
      done.push(name)
      await taps[name]!(editor, random)
      expect(history.index - index, done.join()).toBeLessThanOrEqual(1)
      // An occasional undo lets the next actions start from the middle of the history instead of
      // its end.
      if (random.below(25) === 0 && history.canUndo()) editor.zyl_undo()
      // Must come before the state is stored below. Otherwise the file would be compared with
      // itself and the check could not fail.
      check()
      states.set(history.currentState, fileOf(presentation))
    }
    // The last step may have been undone, so everything is redone first. Undoing and redoing the
    // whole history then checks each remembered state in both directions and ends at the final
    // one, which the rest of the test uses.
    redoAll()
    undoAll()
    redoAll()

    const written = fileOf(presentation)
    const reopened = new CPresentation()
    // The reopened presentation must look the same and also write exactly the same bytes, so
    // nothing may be lost or altered on the way.
    readPptyFile(Buffer.from(written, 'latin1'), reopened)
    expect(describeSlides(reopened)).toEqual(describeSlides(presentation))
    expect(fileOf(reopened) === written, done.join()).toBe(true)

    const sent = changeBytes(history)
    // Slides are laid out before they are described, so that both users are compared in the same
    // condition. Comments are added as JSON to be compared as well.
    const shown = (of: CPresentation): string[] => {
      for (const slide of of.slides) slide.layOut()
      return [...describeSlides(of), ...getAllComments(of).map(({ data }) => JSON.stringify(data))]
    }
    const described = shown(presentation)
    // This resets the engine, so the changes and the description of the first presentation are
    // taken before it.
    const other = await start()
    // Every change has to be applied; a skipped one would mean that the other user could not
    // follow it.
    expect(loadChanges(other.history, sent).skipped).toBe(0)
    expect(shown(other.presentation), done.join()).toEqual(described)
  },
)
