/*
 * Checks that diagrams keep their structure when they are edited, copied between kinds of files,
 * saved and undone. The user objects wrap a page: they open a sample, tap on it, and pass
 * functions to the editor inside it. Saved files are opened again to see whether the diagram is
 * still one, and undoing is checked by comparing the bytes of the file with those from the start.
 */
import { expect } from 'vitest'
import { c_oZylFill } from '../../src/engine/common/base/constants/drawing-codes'
import { CLICK_TIME } from '../../src/engine/common/input/pointer-state'
import type { CSmartArtDrawing } from '../../src/engine/common/SmartArts/smartart-drawing'
import { DocumentUser, SheetUser, PresentationUser, type Point } from './editor-user'
import { awaitedLater, test } from './page-test'
import { PdfUser } from './pdf-user'

/** Part of a document: a block, a run or a drawing. */
interface Held {
  readonly content?: readonly Held[]
  readonly elements?: readonly Held[]
  readonly graphic?: { readonly kind: string }
}

test('an organisation chart can be inserted and edited, and undo restores the original file', async ({ openPage }) => {
  const user = new PresentationUser(await openPage('about:blank'))
  const { page } = user
  await user.open('talk')
  const atStart = await user.bytes()
  await user.openPanel('add', 'Slide')
  await user.choose('Title and Content')
  await user.panelIsClosed()
  const [middle, row] = await user.placeOf(1)
  // The button for diagrams is below the one for tables.
  await page.touchscreen.tap(middle - 26, row + 26)
  await user.choose('Organization chart')
  await user.panelIsClosed()
  const kinds = () => user.ask(editor => editor.presentation.currentPage!.drawings.map(({ kind }) => kind))
  await expect.poll(kinds).toEqual(['shape', 'smartArt'])

  /** Returns the number of letters in each box, and the middle of the box relative to the diagram, from 0 to 1. */
  const boxes = () =>
    user.ask(editor => {
      const diagram = editor.presentation.currentPage!.drawings[1] as CSmartArtDrawing
      const { left, top, right, bottom } = diagram.bounds
      return diagram.allDrawings.flatMap(drawing => {
        const { bounds, props } = drawing
        // Relative places don't depend on where the diagram is or how large it is shown. In a
        // diagram from 100 to 300, a box from 150 to 200 has its middle at (175 - 100) / 200 =
        // 0.375.
        const place: Point = [
          ((bounds.left + bounds.right) / 2 - left) / (right - left),
          ((bounds.top + bounds.bottom) / 2 - top) / (bottom - top),
        ]
        const runs = (drawing.getParagraphs?.() ?? []).flatMap(({ content }) => content as readonly unknown[] as Held[])
        const letters = runs.reduce((sum, { elements = [] }) => sum + elements.length, 0)
        return props.txBody ? [{ place, letters }] : []
      })
    })
  const [first, second] = await boxes()
  await user.tapDrawing(1, first!.place)
  await user.tapDrawing(1, first!.place)
  await user.tapDrawing(1, first!.place)
  await expect.poll(() => user.ask(editor => editor.page!.isWriting)).toBe(true)
  await page.keyboard.type('Ann Smith')
  // More than 5 elements tell the box with the nine characters of `Ann Smith` from boxes with
  // little or no text.
  const countTexts = async () => (await boxes()).filter(({ letters }) => letters > 5).length
  await expect.poll(countTexts).toBe(1)

  await user.tapDrawing(1, second!.place)
  // Makes sure that one box inside the diagram is selected, and not just the diagram as a whole.
  // Otherwise the next call could remove all of it.
  await expect.poll(() => user.ask(({ drawings }) => drawings!.activeGroup?.selection.selectedDrawings.length)).toBe(1)
  await user.ask(editor => editor.zyl_removeSelectedDrawings())
  await expect.poll(async () => (await boxes()).length).toBe(3)
  await user.pressAll('undo')
  expect(await user.bytes()).toBe(atStart)
})

test('a diagram on a sheet can be copied into a report, and stays a diagram in both files', async ({ openPage }) => {
  const page = await openPage('about:blank')
  // Both users share one page and open their files in it one after the other, so what was copied
  // from the sheet can be pasted into the report.
  const [inSheet, inText] = [new SheetUser(page), new DocumentUser(page)]
  await inSheet.open('budget')
  await inSheet.ask(editor => editor.zyl_addSmartArt(5))
  const inCells = () =>
    inSheet.ask(editor => editor.workbook.activeSheet!.drawings.list.filter(({ kind }) => kind === 'smartArt').length)
  await expect.poll(inCells).toBe(1)
  await inSheet.ask(editor => editor.zyl_Copy())
  const file = await inSheet.saveToQuit()
  await inSheet.open(file)
  expect(await inCells()).toBe(1)

  await inText.open('report')
  const inReport = () =>
    inText.ask(editor => {
      // Counts diagrams at any depth. Parts are taken from `elements`, or from `content` where
      // that is missing. A block with one run that holds one diagram gives 0 + 0 + 1 = 1.
      const count = ({ content = [], elements = content, graphic }: Held): number =>
        elements.reduce((sum, element) => sum + count(element), graphic?.kind === 'smartArt' ? 1 : 0)
      return count(editor.document as unknown as Held)
    })
  await page.touchscreen.tap(200, 130)
  await inText.ask(editor => editor.zyl_Paste())
  await expect.poll(inReport).toBe(1)
  await inText.open(await inText.saveToQuit())
  expect(await inReport()).toBe(1)
})

test.for([
  { name: 'a text', User: DocumentUser, sample: 'contract', x: 109, y: 125 },
  { name: 'a PDF page', User: PdfUser, sample: 'guide', x: 148, y: 277 },
])(
  'a second tap on an empty picture of a diagram in $name asks for a photo, without a menu',
  async ({ User, sample, x, y }, { openPage }) => {
    // The cast lets one test body serve both kinds of users, so the body may call only what
    // `PdfUser` has too.
    const user = new User(await openPage('about:blank')) as DocumentUser
    const { page, frame } = user
    await user.open(sample)
    const selected = () => user.ask(editor => editor.zyl_getSelectedDrawings()?.kind)
    await user.ask(editor => editor.zyl_addSmartArt(2))
    await expect.poll(selected).toBe('shape')
    // Listening starts before the taps, because an event that fires while nobody listens is lost.
    const chooser = awaitedLater(page.waitForEvent('filechooser'))
    const menu = frame.getByText('Copy', { exact: true })
    await page.touchscreen.tap(x, y)
    await menu.waitFor()
    await page.touchscreen.tap(x, y)
    await (await chooser).setFiles('src/editor91/debug/sample-files/sheet.png')
    const fill = () => user.ask(editor => editor.zyl_getSelectedDrawings()?.value.ShapeProperties?.fill?.type)
    await expect.poll(fill).toBe(c_oZylFill.FILL_TYPE_PICTURE)
    // Menus can wait for another tap before they open.
    await page.waitForTimeout(CLICK_TIME)
    expect(await menu.count()).toBe(0)
  },
)
