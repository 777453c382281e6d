/*
 * Follows charts through their life in real pages: moving, copying between a workbook and a text
 * document, changing, saving and reopening. Two kinds of user drive the same page in turn, so what
 * one copies has to outlast the opening of the next document. Undo is checked by comparing whole
 * saved files, and the link between chart and cells by reading the numbers of the first series.
 * Results that arrive late are polled instead of read once.
 */
import { expect } from 'vitest'
import { DocumentUser, SheetUser } from './editor-user'
import { test } from './page-test'

/** Part of a document: a block, a run or a drawing. */
interface Held {
  /**
   * Blocks hold their parts in `content`, others in `elements`. The searches below take `elements`
   * if it exists, otherwise `content`, otherwise an empty list, and so can walk the whole tree
   * with one function.
   */
  readonly content?: readonly Held[]
  readonly elements?: readonly Held[]
  readonly graphic?: { readonly kind: string }
}

test('a chart on a sheet can be moved, copied into a report and saved there, and stays a chart', async ({
  openPage,
}) => {
  const page = await openPage('about:blank')
  const [inSheet, inText] = [new SheetUser(page), new DocumentUser(page)]

  await inSheet.open('charts')
  const bytes = await inSheet.bytes()
  // This tap has to hit the chart, since `position` reads the selected drawing and the copy below
  // takes the selection.
  await inSheet.tap(200, 300)
  const position = () =>
    inSheet.ask(editor => {
      const { kind, value } = editor.zyl_getSelectedDrawings()!
      return `${kind} ${Math.round(value.Position!.y)}`
    })
  expect(await position()).toBe('chart 54')
  await inSheet.dragOnGrid([200, 300], [200, 340])
  // The finger moves 40 pixels down, but the check asks just for a different position, so it
  // doesn't depend on the scale of the grid.
  await expect.poll(position).not.toBe('chart 54')
  await inSheet.ask(editor => editor.zyl_Copy())
  await inSheet.pressAll('undo')
  // Equal bytes show that undo left no trace of the move, and that copying changed nothing in the
  // file.
  expect(await inSheet.bytes()).toBe(bytes)
  await inSheet.open(Buffer.from(bytes))
  // Each file has the next revision number, so the reopened one gets back the properties that it had before.
  await inSheet.ask(({ workbook: { coreProps } }) => {
    const props = coreProps.props.copy()
    props.revision = undefined
    coreProps.props = props
  })
  expect(await inSheet.bytes()).toBe(bytes)

  await inText.open('report')
  const countCharts = () =>
    inText.ask(editor => {
      // Adds 1 for a chart to the sum of its parts, so charts nested at any depth are counted. A
      // paragraph with one run that holds a chart gives 0 + 0 + 1 = 1.
      const count = ({ content = [], elements = content, graphic }: Held): number =>
        elements.reduce((sum, element) => sum + count(element), graphic?.kind === 'chart' ? 1 : 0)
      return count(editor.document as unknown as Held)
    })
  // The report already has a chart of its own, so the pasted one makes two.
  expect(await countCharts()).toBe(1)
  await page.touchscreen.tap(200, 130)
  await inText.ask(editor => editor.zyl_Paste())
  await expect.poll(countCharts).toBe(2)
  const saved = await inText.saveToQuit()
  await inText.open(saved)
  expect(await countCharts()).toBe(2)
})

test('a chart pasted into a letter is drawn, can be changed, and keeps its numbers in another workbook', async ({
  openPage,
}) => {
  const page = await openPage('about:blank')
  const [inSheet, inText] = [new SheetUser(page), new DocumentUser(page)]
  await inSheet.open('budget')
  await inSheet.select('B5')
  await inSheet.openPanel('add', 'Chart')
  await inSheet.choose('Columns side by side')
  await inSheet.panelIsClosed()
  // Kept for the end of the test, when the chart has gone through the letter and into another
  // workbook.
  const numbers = await shownNumbers(inSheet)
  await inSheet.ask(editor => editor.zyl_Copy())

  await inText.open('letter')
  await page.touchscreen.tap(200, 250)
  await inText.ask(editor => editor.zyl_Paste())
  await inText.openPanel('edit')
  await inText.choose('Type', 'Pie')
  await inText.choose('Numbers', 'Categories')
  // A locator searches anew at each use, so this one also finds the field after the letter has
  // been reopened.
  const firstName = inText.frame.getByLabel('1', { exact: true })
  await firstName.tap()
  await page.keyboard.type('Q1')
  expect(await firstName.inputValue()).toBe('Q1')
  /** Whether the letter has a chart that is really drawn. The renderer of a placeholder has no `canDraw`. */
  const isDrawn = () =>
    inText.ask(editor => {
      // A chart whose renderer lacks `canDraw` doesn't count, so the search goes on to the other
      // parts.
      const find = ({ content = [], elements = content, graphic }: Held): boolean =>
        elements.some(find) || (graphic?.kind === 'chart' && 'canDraw' in (graphic as { renderer?: object }).renderer!)
      return find(editor.document as unknown as Held)
    })
  expect(await isDrawn()).toBe(true)
  // The new name is still being typed while the app saves.
  await inText.open(await inText.saveToQuit())
  expect(await isDrawn()).toBe(true)
  await page.touchscreen.tap(160, 300)
  await inText.openPanel('edit')
  await inText.choose('Numbers', 'Categories')
  expect(await firstName.inputValue()).toBe('Q1')
  // After Enter, another name replaces the first one.
  for (const name of ['Q2', 'Q3']) {
    await firstName.tap()
    await page.keyboard.type(name)
    await page.keyboard.press('Enter')
    expect(await firstName.inputValue()).toBe(name)
  }
  await page.keyboard.press('Tab')
  const secondName = inText.frame.getByLabel('2', { exact: true })
  // Tab must lead from the first name straight to the second, although Enter has just been pressed
  // in the first.
  expect(await secondName.evaluate(element => element === document.activeElement)).toBe(true)
  await inText.frame.locator('#btn-undo:not(:disabled)').waitFor()
  await inText.closePanel()
  await inText.ask(editor => editor.zyl_Copy())

  await inSheet.open('customers')
  await inSheet.ask(editor => editor.zyl_Paste())
  await expect.poll(() => shownNumbers(inSheet)).toEqual(numbers)
})

/** Returns the numbers of the last chart's first series, as they were read from its cells. */
const shownNumbers = (user: SheetUser) =>
  user.ask(editor => {
    // New drawings are expected at the end of the list, so the last one is the chart just inserted
    // or pasted.
    const chart = editor.workbook.activeSheet!.drawings.list.at(-1) as unknown as Charted | undefined
    // Spreading turns the values into a plain array that can leave the page and be compared. If
    // there is no chart yet, the result is empty, and a poll just tries again.
    return [...(chart?.plotArea?.plots[0]?.series[0]?.values?.numbers?.values ?? [])]
  })

interface Charted {
  readonly plotArea?: {
    readonly plots: readonly { readonly series: readonly { readonly values?: { readonly numbers?: NumberList } }[] }[]
  }
}
interface NumberList {
  readonly values: ArrayLike<number> & Iterable<number>
}

test('a new chart follows its cells, can be styled and undone, and still follows them after the file is reopened', async ({
  openPage,
}) => {
  const user = new SheetUser(await openPage('about:blank'))
  await user.open('budget')
  // The file contains the selection, so the same cell is selected before each comparison.
  await user.select('B5')
  const bytes = await user.bytes()
  await user.openPanel('add', 'Chart')
  await user.choose('Columns side by side')
  await user.panelIsClosed()
  expect(await shownNumbers(user)).toEqual([1900, 1900, 2150, 1900, 1900, 2150])

  await user.openPanel('edit')
  await user.choose('Type', 'Columns in space')
  await user.choose('Type', 'Pie in space')
  await user.choose('Type', 'Lines')
  await user.choose('Legend', 'Bottom')
  await user.choose('Data labels', 'Top')
  await user.closePanel()
  const typeInto = async (cell: string, text: string) => {
    await user.select(cell)
    const content = user.frame.getByLabel('Cell content')
    await content.tap()
    await content.fill(text)
    await content.press('Enter')
  }
  await typeInto('B4', '5')
  // B4 is the first cell of the series, so 5 takes the place of the first 1900 and the other five
  // numbers stay.
  const changed = [5, 1900, 2150, 1900, 1900, 2150]
  await expect.poll(() => shownNumbers(user)).toEqual(changed)
  // Saved before the undo below, so this file has both the styled chart and the 5 in B4.
  const saved = Buffer.from(await user.bytes())

  // Seven steps: the insertion, three changes of type, the legend, the data labels and the typed
  // cell.
  expect(await user.pressAll('undo')).toBe(7)
  await user.select('B5')
  expect((await user.bytes()) === bytes).toBe(true)

  await user.open(saved)
  expect(await shownNumbers(user)).toEqual(changed)
  await typeInto('B5', '7')
  // B5 is the second cell, so the series starts with 5 and 7, followed by the last four numbers of
  // `changed`.
  await expect.poll(() => shownNumbers(user)).toEqual([5, 7, ...changed.slice(2)])
})
