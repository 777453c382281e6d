/*
 * Checks how slides, layouts, masters, themes, notes and tables react to edits in an open editor.
 * A test typically builds its slides with editorWithSlides, edits them inside
 * presentation.runAction, and compares texts, boxes or colours with what it expects. Some then
 * undo and check that the earlier state is back. Slides other than the current one are not laid
 * out by an action, so tests call layOut() before they read positions or heights there. Where
 * notifications matter, silentView is spread into a view that records them.
 */
import { expect, test, vi } from 'vitest'
import { installTestFonts } from '../../../../test/fonts'
import { FontCollection, ThemeColorSlot } from '../../common/base/constants/drawing-codes'
import { loadChanges } from '../../common/base/co-editing/load-changes'
import { changeBytes } from '../../common/base/history/sent-changes'
import { resetEngine } from '../../common/base/reset-engine'
import { removeSelectedDrawings } from '../../common/drawing/control/commands/remove-drawings'
import { clearSelection, selectDrawing, selectMember } from '../../common/drawing/control/selection/selection'
import { groupSelection } from '../../common/drawing/control/commands/group-commands'
import type { CShapeGroup } from '../../common/drawing/objects/shape/shape-group'
import { duplicateSelection } from '../model/duplicate-drawings'
import { rgbColor } from '../../common/drawing/format/colors'
import { solidFill } from '../../common/drawing/format/fills'
import { CFontRef, createPlainShapeStyle } from '../../common/drawing/format/shape-styles'
import { drawingFields, transformFields } from '../../common/drawing/objects/drawing-props'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { createShape } from '../../common/drawing/objects/shape/shape-factory'
import { textOf } from '../../common/drawing/control/text/text-target'
import { BoundsCollector } from '../../common/graphics/bounds-collector'
import { themeFields } from '../../common/drawing/format/theme'
import type { PageBand } from '../../common/page/view-port'
import { moveCursorToEnd } from '../../word/blocks/container-cursor'
import type { ChangedPart } from '../../word/blocks/typed-lines'
import type { PageRect } from '../../word/text/block-element'
import { TestViewPort } from '../../word/layout/view-port.test-model'
import { compiledProps, compiledRunProps } from '../../word/text/paragraph/compiled-props'
import { runsOf } from '../../word/text/paragraph/paragraph-content'
import { addHyperlink } from '../../word/text/containers/add-hyperlink'
import { CHyperlinkContainer } from '../../word/text/containers/hyperlink-container'
import { millimetres } from '../../word/text/props/shading-border-measure'
import { Jc } from '../../word/text/props/paragraph-props'
import { CCellMargins } from '../../word/text/props/table-props'
import { styleFields } from '../../word/text/styles/style-changes'
import { plainLines } from '../model/default-text-styles'
import { followLayout } from '../model/layout-choice'
import { prepareNotesBody } from '../model/notes-body'
import { notesForEditing } from '../model/notes-draft'
import { findNotesBody } from '../model/notes-page'
import { CSlideBackground, pageFields } from '../model/page-props'
import { presentationLists } from '../model/presentation'
import { presentationFields } from '../model/presentation-props'
import { SlideAction } from '../model/slide-dfh'
import { copySlide } from '../model/slide-copy'
import { drawSlidePage } from '../model/slide-painting'
import { addDrawing, detachDrawing } from '../model/slide-page'
import { addressOfSlide, keepingLinks } from '../model/slide-links'
import './registrations'
import {
  describeSlides,
  editorWithSlides,
  layoutOf,
  shapeWithNumber,
  silentView,
  textsOf,
  write,
} from './slides.test-model'

/**
 * Gives left, top, width and height in this order, rounded so that small differences in the
 * arithmetic do not count.
 */
const boxOf = (drawing: GraphicObjectBase) => [drawing.x, drawing.y, drawing.extX, drawing.extY].map(Math.round)

test('placeholders follow changes of their layout, master and theme', async () => {
  installTestFonts()
  const editor = await editorWithSlides(['One', 'text'], ['Two', 'text'])
  const { presentation } = editor
  const [first, second] = presentation.slides.map(slide => slide.drawings[0]!)
  const [master] = presentation.slideMasters
  // Reads the compiled font, which is the result after inheritance, because the runs of a
  // placeholder need not name a font themselves.
  const fontOf = (drawing: GraphicObjectBase) =>
    compiledRunProps([...runsOf(drawing.getParagraphs!()[0]!)][0]!).RFonts.Latin?.Name
  // Joins left, top and font into one string, so that looks can be compared with toBe and counted
  // in a Set.
  const look = () => [first!, second!].map(drawing => [...boxOf(drawing).slice(0, 2), fontOf(drawing)].join())

  // The second slide is not the current one, so its title has no up-to-date position until it is
  // laid out here.
  presentation.slides[1]!.layOut()
  const before = look()
  expect(before[0]).toBe(before[1])
  const ofMaster = master!.drawings[0]!
  const ofLayout = layoutOf(presentation, 'obj').drawings[0]!
  const seen = [before[0]]
  // Applies one step as an action, then requires both titles to look the same before it records
  // the look. Without the layOut() call the second slide would still show its old position.
  const change = (step: () => void): void => {
    presentation.runAction(SlideAction.Masters, step)
    presentation.slides[1]!.layOut()
    const [one, two] = look()
    expect(two).toBe(one)
    seen.push(one)
  }
  // The font scheme and its major part are copied before the new name is set, so the theme keeps
  // its present value until the field setter replaces it.
  const fonts = (latin: string) => (): void => {
    const scheme = master!.theme!.props.fontScheme.copy()
    scheme.major = Object.assign(scheme.major.copy(), { latin })
    themeFields.fontScheme.set(master!.theme!, scheme)
  }
  // Two values in a row show that a later change arrives as well, not just the first one.
  for (const offset of [40, 50]) change(() => transformFields.offX.set(ofMaster, offset))
  change(fonts('Arial'))
  change(fonts('Georgia'))
  for (const offset of [5, 6])
    change(() => {
      // With offsets and extents set, the layout has a box of its own, which from now on wins over
      // that of the master.
      for (const name of ['offX', 'offY', 'extX', 'extY'] as const) transformFields[name].set(ofLayout, offset)
    })
  // The look at the start, two master offsets, two theme fonts and two layout boxes make 1 + 2 + 2
  // + 2 = 7 different looks. A step without effect would lower the count.
  expect(new Set(seen).size).toBe(7)
  // The history holds only the steps of this test, so undoing all of them must lead back to the
  // first look.
  while (editor.history.canUndo()) editor.zyl_undo()
  presentation.slides[1]!.layOut()
  expect(look()).toEqual(before)
})

test('text boxes follow the default text style of the presentation, and tables override it with that of the master', async () => {
  installTestFonts()
  const editor = await editorWithSlides(['One'])
  const { presentation } = editor
  const [slide] = presentation.slides
  const fontRef = new CFontRef({ idx: FontCollection.major })
  // The two boxes differ only in their style: the second refers to the major font of the theme,
  // which is why it is expected in Cambria and the first in Calibri.
  const boxes = [createPlainShapeStyle(), Object.assign(createPlainShapeStyle(), { fontRef }).share()].map(style => {
    const box = createShape('rect', { x: 0, y: 0, width: 100, height: 20 }, { theme: slide!.theme })
    drawingFields.style.set(box, style)
    write(box, 'text')
    addDrawing(slide!, box)
    return box
  })
  editor.zyl_addTable(1, 1)
  const table = slide!.drawings.find(({ kind }) => kind === 'tableFrame')!
  const general = plainLines(24, Jc.Center)
  // The setting changes after the boxes and the table exist, so they have to pick it up without
  // being edited themselves.
  presentation.runAction(SlideAction.Settings, () => presentationFields.defaultTextStyle.set(presentation, general))
  const look = (drawing: GraphicObjectBase) => {
    const paragraph = drawing.getParagraphs!()[0]!
    const { FontSize, RFonts } = compiledRunProps([...runsOf(paragraph)][0]!)
    return [compiledProps(paragraph).ParaPr.Jc, FontSize, RFonts.Latin?.Name]
  }
  // All three are centred, but only the boxes take size 24. The table shows 18, because the text
  // style of the master wins there.
  expect([...boxes, table].map(look)).toEqual([
    [Jc.Center, 24, 'Calibri'],
    [Jc.Center, 24, 'Cambria'],
    [Jc.Center, 18, 'Calibri'],
  ])
})

test('only the current slide is laid out, and the view is told about all slides that look different', async () => {
  const { presentation } = await editorWithSlides(['One'], ['Two'], ['Three'])
  const told: string[][] = []
  presentation.view = {
    ...silentView,
    // The keys of the map are the changed pages. Their kind is noted because pages other than
    // slides can be among them.
    pagesChanged: pages => told.push(Array.from(pages.keys(), page => page.drawingParentKind)),
    pageListChanged: () => told.push(['list']),
    currentPageChanged: () => told.push(['current']),
  }
  // Laying out every slide first clears the pending changes, so whatever is pending later comes
  // from the theme colour alone.
  for (const slide of presentation.slides) slide.layOut()
  const theme = presentation.slideMasters[0]!.theme!
  presentation.runAction(SlideAction.Theme, () => theme.setSlotColor(ThemeColorSlot.accent1, rgbColor(1, 2, 3)))
  // The first slide is current and was laid out within the action, so nothing is pending there.
  // The other two wait until they are needed.
  expect(presentation.slides.map(({ changedDrawings }) => changedDrawings.size > 0)).toEqual([false, true, true])
  // The lists are flattened and filtered because slides may arrive in several calls, mixed with
  // other pages. Three entries are expected, one for each slide.
  expect(told.flat().filter(kind => kind === 'slide')).toHaveLength(3)

  // Empties the array in place, as the callbacks of the view go on writing to it.
  told.length = 0
  presentation.runAction(SlideAction.FormatText, () => write(presentation.slides[0]!.drawings[0], 'more'))
  // Editing one title must cause a single call with a single page, and no message about the page
  // list or the current page.
  expect(told).toEqual([['slide']])
})

test('found text is scrolled into view, also in a table and after a replacement', async () => {
  const editor = await editorWithSlides(['One', 'an item'], ['Two items', ''])
  const viewPort = new TestViewPort()
  const scrollTo = vi.spyOn(viewPort, 'scrollTo')
  editor.presentation.view = { ...silentView, getViewPort: () => viewPort }
  // The word now stands in three places: 'an item' and the table on the first slide, and 'Two
  // items' on the second. The loop below searches three times.
  editor.zyl_addTable(1, 1)
  editor.zyl_enterText('item in a table')
  const request = { text: 'item' }
  const replace = () => editor.zyl_replaceText(request, 'thing', false)
  for (const search of [() => editor.zyl_findText(request), replace, replace]) {
    search()
    const [drawing] = editor.drawings!.selectedDrawings
    // Only the last call counts, since one search may scroll more than once.
    const [{ x, y, width }] = scrollTo.mock.lastCall as unknown as [PageRect]
    const [left, top, boxWidth, boxHeight] = boxOf(drawing!) as [number, number, number, number]
    // The rectangle must have a width, lie between the left and right sides of the selected
    // drawing, and start between its top and bottom. One comparison that fails puts false into the
    // list.
    expect([width > 0, x > left, x + width < left + boxWidth, y > top, y < top + boxHeight]).not.toContain(false)
  }
})

test('typing a letter redraws only its line, unless other lines move or the text is shown elsewhere too', async () => {
  const editor = await editorWithSlides(['One', 'first\nsecond'])
  const { presentation } = editor
  const [slide] = presentation.slides
  const [title, body] = slide!.drawings
  let part: ChangedPart | undefined
  // Keeps what is reported for this slide only. If the slide is not among the changed pages, the
  // value is undefined.
  presentation.view = { ...silentView, pagesChanged: pages => (part = pages.get(slide!)) }
  const partAfter = (change: () => void): ChangedPart | undefined => {
    // Cleared before each change, so a change that reports nothing cannot pass with the result of
    // the one before.
    part = undefined
    change()
    return part
  }
  selectDrawing(editor.drawings!, body!, 0)
  // Typing goes to the active text, so the body has to be set here before the cursor is moved to
  // its end.
  editor.drawings!.activeText = body
  moveCursorToEnd(textOf(body!)!)
  const type = (letters: string) => () => editor.input.replaceAroundCaret(0, 0, letters, 0)
  const { top, bottom } = body!.bounds
  editor.redrawPages()
  const typed = partAfter(type('x'))
  // The cast expects a band with top and bottom. The value can also be 'all', which stands for the
  // whole page.
  const { top: from, bottom: to } = typed as PageBand
  // This is the second line.
  expect(from).toBeGreaterThan(top + 5)
  // A band lower than a fifth of the body covers about a line, not the whole text.
  expect(to - from).toBeLessThan((bottom - top) / 5)
  // Taking the letter back must redraw exactly the band that typing it did.
  expect(partAfter(() => editor.zyl_undo())).toEqual(typed)

  // Twelve times nine characters are 108, too many for the line. The text wraps, its lines move,
  // and a band for one line is no longer enough.
  expect(partAfter(type(' and more'.repeat(12)))).toBe('all')
  expect(partAfter(() => editor.zyl_setTextProperty('fontSize', 40))).toBe('all')
  expect(partAfter(() => editor.redrawPages())).toBe('all')
  // Moving the title is no change of text at all, so it must not be mistaken for typing and
  // redraws the whole page.
  const moveTitle = (): void => transformFields.offX.set(title!, 3)
  expect(partAfter(() => presentation.runAction(SlideAction.Drawings, moveTitle))).toBe('all')
})

test('a slide has its own background, or else that of its layout or master', async () => {
  const { presentation } = await editorWithSlides(['One'])
  const [slide] = presentation.slides
  const layout = slide!.layout!
  const color = () => {
    const { R, G, B } = slide!.backgroundFill.getRGBAColor()
    return [R, G, B]
  }
  const fill = (red: number) => new CSlideBackground({ bgPr: solidFill(rgbColor(red, 0, 0)) })
  expect(color()).toEqual([255, 255, 255])
  // Goes from the most general page to the most specific one. Each new fill must hide the one
  // before, so the red values read back are 1, 2 and 3.
  const seen = [slide!.master!, layout, slide!].map((page, index) => {
    presentation.runAction(SlideAction.Background, () => pageFields.background.set(page, fill(index + 1)))
    return color()[0]
  })
  expect(seen).toEqual([1, 2, 3])
  presentation.runAction(SlideAction.Background, () => pageFields.background.set(slide!, undefined))
  // Without a background of its own the slide falls back to its layout, red 2, and not straight to
  // the master, red 1.
  expect(color()).toEqual([2, 0, 0])
})

// In the second case the left column is empty. 'Pears' must stay on the right and not move into
// the free place.
test.each([
  ['Apples', 'Pears', ['Two', '', 'Apples', '', 'Pears']],
  ['', 'Pears', ['Two', '', '', '', 'Pears']],
])(
  'the columns "%s" and "%s" keep their sides in another layout and when the old one returns',
  async (left, right, compared) => {
    const { presentation } = await editorWithSlides(['Two'])
    const [slide] = presentation.slides
    const follow = (type: Parameters<typeof layoutOf>[1]) => {
      presentation.runAction(SlideAction.ChangeLayout, () => followLayout(slide!, layoutOf(presentation, type)))
      // Sorting by x first reads one column after the other, each from top to bottom. In the
      // comparison layout this gives the title, an empty heading, 'Apples', another empty heading
      // and 'Pears'. toSorted returns a new array, so the order on the slide is not touched.
      return textsOf({ drawings: slide!.drawings.toSorted((a, b) => a.x - b.x || a.y - b.y) })
    }
    follow('twoObj')
    // Index 0 is the title, so the columns start at 1.
    for (const [index, text] of [left, right].entries()) write(slide!.drawings[index + 1], text)
    expect(follow('twoTxTwoObj')).toEqual(compared)
    // The empty headings must disappear again, while both texts return to their sides.
    expect(follow('twoObj')).toEqual(['Two', left, right])
  },
)

test('changing the layout keeps the written text', async () => {
  const editor = await editorWithSlides(['One', 'text'])
  const { presentation } = editor
  const [slide] = presentation.slides
  const follow = (type: Parameters<typeof layoutOf>[1]) => {
    presentation.runAction(SlideAction.ChangeLayout, () => followLayout(slide!, layoutOf(presentation, type)))
    return textsOf(slide!)
  }
  // The second column has no text to take over, so it appears as an empty placeholder.
  expect(follow('twoObj')).toEqual(['One', 'text', ''])
  expect(follow('title')).toEqual(['One', 'text'])
  expect(follow('titleOnly')).toEqual(['One', 'text'])
  // Even the blank layout keeps both written texts. Only the empty placeholder from the two-column
  // layout has gone.
  expect(follow('blank')).toEqual(['One', 'text'])
  expect(follow('obj')).toEqual(['One', 'text'])
  while (editor.history.canUndo()) editor.zyl_undo()
  // The name is compared too, so undoing must bring back the layout as well as the texts.
  expect(describeSlides(presentation)).toEqual(['Title and Content: One | text'])
})

test('removing content leaves an empty placeholder, which can be removed too', async () => {
  const { presentation } = await editorWithSlides(['One', 'text'])
  const [slide] = presentation.slides
  const remove = (): string[] => {
    const { controller } = presentation.currentDrawings!
    // The drawing is looked up again on each call. After the first removal, index 1 holds the
    // empty placeholder, which the second call removes.
    selectDrawing(controller, slide!.drawings[1]!, 0)
    removeSelectedDrawings(controller)
    return textsOf(slide!)
  }
  // The calls run from left to right, and the second depends on the first.
  expect([remove(), remove()]).toEqual([['One', ''], ['One']])
})

test('links follow slides that are moved, and are removed with them', async () => {
  const editor = await editorWithSlides(['One', 'here'], ['Two'], ['Three'])
  const { presentation } = editor
  const [one, two, three] = presentation.slides
  const paragraph = one!.drawings[1]!.getParagraphs!()[0]!
  presentation.runAction(SlideAction.Links, () =>
    addHyperlink(paragraph, { address: addressOfSlide(three!), text: 'x' }),
  )
  // Gives undefined once the paragraph holds no hyperlink, which is how the test sees that the
  // link was removed.
  const link = () => paragraph.content.find(item => item instanceof CHyperlinkContainer)?.address
  const { slides } = presentationLists
  // A move is a removal and an insertion. Both belong in one keepingLinks call, so that the slide
  // counts as moved to index 1 and the link follows it. A removal alone drops the link, as the
  // next action shows.
  presentation.runAction(SlideAction.MoveSlides, () =>
    keepingLinks(presentation, () => {
      slides.remove(presentation, 2)
      slides.insert(presentation, 1, [three!])
    }),
  )
  expect(link()).toBe(addressOfSlide({ index: 1 }))
  presentation.runAction(SlideAction.RemoveSlides, () =>
    keepingLinks(presentation, () => slides.remove(presentation, three!.index)),
  )
  // Slide Two went from index 1 to 2 when Three was put before it, and is back at 1 now that Three
  // is gone.
  expect([link(), two!.index]).toEqual([undefined, 1])
  editor.zyl_undo()
  // The first undo brings the slide and its link back, the second returns it to index 2.
  editor.zyl_undo()
  expect(link()).toBe(addressOfSlide({ index: 2 }))
})

test('a change of the table style changes tables on all slides', async () => {
  const editor = await editorWithSlides(['One', ''], ['Two', ''])
  const { presentation } = editor
  const frames = presentation.slides.map((slide, index) => {
    // A table is added to the current slide, so each slide has to be made current first. The new
    // frame is then the last drawing.
    editor.zyl_goToSlide(index)
    editor.zyl_addTable(1, 1)
    return slide.drawings.at(-1)!
  })
  const heights = () => {
    // Heights are results of the layout, so every slide is laid out before they are read.
    for (const slide of presentation.slides) slide.layOut()
    return frames.map(({ extY }) => Math.round(extY))
  }
  const before = heights()
  const style = presentation.tableStyles.get(presentation.tableStyles.findIdByName('Default Table'))!
  // The change is made on a copy, so the style keeps its old properties until the setter replaces
  // them in an action that can be undone.
  const roomy = style.props.TablePr.copy()
  roomy.TableCellMar = new CCellMargins({ Top: millimetres(40) })
  presentation.runAction(SlideAction.Settings, () => styleFields.TablePr.set(style, roomy.share()))
  // A top margin of 40 mm in each cell must more than double the height of both one-row tables.
  expect(heights().map((height, index) => height > 2 * before[index]!)).toEqual([true, true])
  editor.zyl_undo()
  expect(heights()).toEqual(before)
})

test('new slides and their text are sent to other users', async () => {
  // Both editors start from a reset engine with the same slides, so the second can play another
  // user who has the same document open.
  const open = () => {
    resetEngine()
    return editorWithSlides(['One', 'text'], ['Two'])
  }
  const editor = await open()
  const { presentation } = editor
  presentation.runAction(SlideAction.DuplicateSlides, () => {
    const copy = copySlide(presentation.slides[0]!)
    presentationLists.slides.insert(presentation, 1, [copy])
    // The copy is edited after its insertion, so the changes sent cover a new slide, text typed
    // into it and a switch of its layout.
    write(copy.drawings[0], 'Copy of ')
    followLayout(copy, layoutOf(presentation, 'twoObj'))
  })
  // Must be read before open() is called again, because that resets the engine.
  const [sent, written] = [changeBytes(editor.history), describeSlides(presentation)]
  expect(written[1]).toContain('Copy of ')
  const other = await open()
  expect(loadChanges(other.history, sent).skipped).toBe(0)
  expect(describeSlides(other.presentation)).toEqual(written)
  // Equal texts are not enough: the received drawings must also belong to the slide that was
  // created on this side.
  expect(other.presentation.slides[1]!.drawings.every(({ parent }) => parent === other.presentation.slides[1])).toBe(
    true,
  )
})

test('the notes text is as wide as its view', async () => {
  const { presentation } = await editorWithSlides(['One'])
  presentation.view = { ...silentView, notesWidth: 120 }
  const [slide] = presentation.slides
  // Twenty repeats are 220 characters, which cannot fit on one line at this width.
  presentation.runAction(SlideAction.FormatText, () => write(findNotesBody(slide!.notes!), 'to be said '.repeat(20)))
  const body = prepareNotesBody(slide!)!
  // The width of 120 comes from the view. The body starts at 0 and its text at 3, so there is a
  // small inset on the left.
  expect([body.extX, body.transform.e, body.shownText?.transform.e]).toEqual([120, 0, 3])
  const [paragraph] = body.getParagraphs()
  expect(paragraph!.lines.length).toBeGreaterThan(1)
  const lines = paragraph!.lines.length
  // The body is prepared only once. The same paragraph must gain lines after this edit without
  // another call of prepareNotesBody.
  presentation.runAction(SlideAction.FormatText, () => write(body, 'and more '.repeat(20)))
  expect(paragraph!.lines.length).toBeGreaterThan(lines)
})

test('notes whose text was deleted get a new one with the next typed letter', async () => {
  const editor = await editorWithSlides(['One'])
  const { presentation } = editor
  const slide = presentation.slides[0]!
  const before = slide.notes!
  // Leaves the slide with notes that have no body, so there is nothing left to type into.
  presentation.runAction(SlideAction.Drawings, () => void detachDrawing(before, findNotesBody(before)!))
  presentation.focus = 'notes'
  const notes = notesForEditing(slide)!
  // The draft is a page of its own: the slide keeps its old notes while nothing is typed, and
  // asking again returns the same draft.
  expect([slide.notes === before, notesForEditing(slide) === notes]).toEqual([true, true])
  // The first letter makes the draft the notes of the slide, and the second goes into the same
  // page.
  for (const letter of 'Hi') editor.input.replaceAroundCaret(0, 0, letter, 0)
  expect([slide.notes === notes, textsOf(slide.notes!), notesForEditing(slide) === notes]).toEqual([
    true,
    ['', 'Hi'],
    true,
  ])
  // Undoes until the old notes are back, so the test does not depend on how many steps the two
  // letters make.
  while (slide.notes === notes) editor.zyl_undo()
  expect(slide.notes).toBe(before)
  editor.zyl_redo()
  // One redo may bring back one letter or both, so only the 'H' is required.
  expect(textsOf(slide.notes!)[1]).toContain('H')
})

test('slides show their number, also in shapes of the master, and drawing them changes nothing', async () => {
  const { presentation } = await editorWithSlides(['One'], ['Two'])
  const [master] = presentation.slideMasters
  presentation.runAction(SlideAction.Drawings, () => {
    addDrawing(master!, shapeWithNumber())
    addDrawing(presentation.slides[1]!, shapeWithNumber())
  })
  const shown: string[] = []
  for (const slide of presentation.slides) {
    // BoundsCollector receives the drawing calls, so no canvas is needed. The shape of the master
    // takes on the number of the slide being drawn, so its text is read right after each call.
    drawSlidePage(new BoundsCollector({ width: 100, height: 100, widthMm: 100, heightMm: 100 }), slide)
    shown.push(textsOf(master!).at(-1)!)
  }
  expect([shown, textsOf(presentation.slides[1]!).at(-1)]).toEqual([['1', '2'], '2'])
  // Drawing rewrites the number on the master. If that counted as a change, drawing would ask for
  // pages to be drawn again.
  expect(presentation.changedPages.size).toBe(0)
  // The copy goes to the front, so slide Two moves from index 1 to 2 and must show 3 after its
  // layout.
  presentation.runAction(SlideAction.MoveSlides, () =>
    presentationLists.slides.insert(presentation, 0, [copySlide(presentation.slides[0]!)]),
  )
  presentation.slides[2]!.layOut()
  expect(textsOf(presentation.slides[2]!).at(-1)).toBe('3')
})

test('duplicates are offset from their originals, also in groups', async () => {
  const { presentation } = await editorWithSlides(['One'])
  const [slide] = presentation.slides
  const { controller } = presentation.currentDrawings!
  selectDrawing(controller, slide!.drawings[0]!, 0)
  duplicateSelection(controller)
  // The gap skips the empty body at index 1, as the copy is added behind it.
  const [title, , copy] = slide!.drawings
  // Only left and top grow by 5, while width and height stay the same.
  expect(boxOf(copy!)).toEqual(boxOf(title!).map((value, index) => (index < 2 ? value + 5 : value)))
  expect([controller.selectedDrawings, textsOf(slide!)]).toEqual([[copy], ['One', '', 'One']])

  const shapes = [10, 60].map(x => createShape('rect', { x, y: 90, width: 30, height: 20 }))
  presentation.runAction(SlideAction.Drawings, () => {
    for (const shape of shapes) addDrawing(slide!, shape)
  })
  // The copy of the title is still selected and would otherwise become part of the group.
  clearSelection(controller)
  for (const shape of shapes) selectDrawing(controller, shape, 0)
  groupSelection(controller)
  const group = slide!.drawings.at(-1) as CShapeGroup
  selectMember(controller, group, shapes[1]!, 0)
  duplicateSelection(controller)
  // The third member is the copy of the second: 60 + 5 and 90 + 5 give 65 and 95, with the width
  // still 30. It must join the group and leave the other two where they were.
  const inGroup = group.spTree.map(({ transform, extX }) => [transform.e, transform.f, extX].map(Math.round))
  expect(inGroup).toEqual([
    [10, 90, 30],
    [60, 90, 30],
    [65, 95, 30],
  ])
})
