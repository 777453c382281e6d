/*
 * Checks slide numbers from two sides: an edited number has to show the same text after undo,
 * after redo and on another user's copy, and a change of numbering may redraw just the slides that
 * show one. Both tests begin with the twelve equal slides that start creates. Since start resets
 * the engine, whatever is needed of a first editor has to be taken before a second one is started.
 */
import { expect, test } from 'vitest'
import { installTestFonts } from '../../../../test/fonts'
import { loadChanges } from '../../common/base/co-editing/load-changes'
import { changeBytes } from '../../common/base/history/sent-changes'
import { resetEngine } from '../../common/base/reset-engine'
import { clearSelection, selectDrawing } from '../../common/drawing/control/selection/selection'
import { textOf } from '../../common/drawing/control/text/text-target'
import { BoundsCollector } from '../../common/graphics/bounds-collector'
import type { CBlockContainer } from '../../word/blocks/block-container'
import { moveCursorLeft, moveCursorToEnd } from '../../word/blocks/container-cursor'
import { selectAll } from '../../word/blocks/container-selection'
import { pageFields } from '../model/page-props'
import { drawSlidePage } from '../model/slide-painting'
import { addDrawing } from '../model/slide-page'
import type { PresentationEditor } from './presentation-editor'
import './registrations'
import { editorWithSlides, layoutOf, shapeWithNumber, silentView, textsOf } from './slides.test-model'

/**
 * With twelve slides, the one at index 11 shows the number 12, which has two digits, so the cursor
 * can also stand inside it.
 */
const start = (): Promise<PresentationEditor> => {
  resetEngine()
  installTestFonts()
  return editorWithSlides(...Array.from({ length: 12 }, () => ['One']))
}

/** Edits of the slide number "12" with the cursor at its end, and the text that the slide shows afterwards. */
const edits: Readonly<Record<string, readonly [(editor: PresentationEditor, text: CBlockContainer) => void, string]>> =
  {
    'text typed after it': [editor => void editor.zyl_enterText('x'), '12x'],
    'text typed into it': [(editor, text) => (moveCursorLeft(text), void editor.zyl_enterText('x')), '1x2'],
    'a digit deleted': [editor => editor.input.replaceAroundCaret(1, 0, '', 0), ''],
    'a digit replaced': [editor => void editor.zyl_replaceText({ text: '2' }, 'z', true), '1z'],
    'turned into a link': [
      (editor, text) => (selectAll(text), void editor.zyl_addHyperlink({ address: 'https://example.org' })),
      '12',
    ],
  }

// Deleting one digit is expected to leave an empty text, because the number goes as a whole, while
// typing and replacing keep the other digits, as in 1x2 and 1z.
test.each(Object.entries(edits))(
  'an edited slide number is the same for other users: %s',
  async (_name, [edit, shown]) => {
    const editor = await start()
    const { presentation, history } = editor
    editor.zyl_goToSlide(11)
    editor.zyl_setHeaderFooter({ hasSlideNumber: true }, false)
    const number = (): string | undefined => textsOf(presentation.slides[11]!).at(-1)
    const drawing = presentation.currentPage!.drawings.at(-1)!
    clearSelection(editor.drawings!)
    selectDrawing(editor.drawings!, drawing, 0)
    // The edits work on the text with the cursor, so selecting the shape is not enough.
    editor.drawings!.activeText = drawing
    moveCursorToEnd(textOf(drawing)!)
    edit(editor, textOf(drawing)!)
    // The index is 1 for all edits, even those that change several things, so that a single undo
    // leads back to 12.
    expect([number(), history.index]).toEqual([shown, 1])
    editor.zyl_undo()
    expect(number()).toBe('12')
    editor.zyl_redo()
    expect(number()).toBe(shown)

    // Taken before the second start, which resets the engine.
    const sent = changeBytes(history)
    const other = await start()
    expect(loadChanges(other.history, sent).skipped).toBe(0)
    const [slide] = other.presentation.slides.slice(11)
    slide!.layOut()
    expect(textsOf(slide!).at(-1)).toBe(shown)
  },
)

test('only slides that show their number are drawn again when it changes', async () => {
  const editor = await start()
  const { presentation } = editor
  const [plain, numbered, withSource] = presentation.slides.slice(3)
  editor.zyl_goToSlide(numbered!.index)
  editor.zyl_setHeaderFooter({ hasSlideNumber: true }, false)
  presentation.runAction(0, () => {
    // This slide has no number of its own and shows the one of its layout. The layout differs from
    // that of the plain slide, which must stay without a number.
    pageFields.layout.set(withSource!, layoutOf(presentation, 'titleOnly'))
    addDrawing(withSource!.layout!, shapeWithNumber())
  })
  for (const slide of [plain!, numbered!, withSource!])
    drawSlidePage(new BoundsCollector({ width: 100, height: 100, widthMm: 100, heightMm: 100 }), slide)
  const changed: unknown[] = []
  presentation.view = { ...silentView, pagesChanged: pages => changed.push(...pages.keys()) }
  const changedBy = (step: () => void) => {
    // Emptied in place, because the view adds to this same array.
    changed.length = 0
    step()
    return [plain, numbered, withSource].map(slide => changed.includes(slide))
  }
  editor.zyl_goToSlide(0)
  // The copy of the first slide moves the three slides from 4, 5 and 6 to 5, 6 and 7, and undo
  // moves them back.
  for (const step of [() => editor.zyl_duplicateSlides(), () => editor.zyl_undo()])
    expect(changedBy(step)).toEqual([false, true, true])
})
