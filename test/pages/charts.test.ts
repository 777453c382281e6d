import { expect } from 'vitest'
import { DocumentUser, SheetUser } from './editor-user'
import { test } from './page-test'

/** Blocks, runs and drawings alike. */
interface Held {
  readonly content?: readonly Held[]
  readonly elements?: readonly Held[]
  readonly graphic?: { readonly kind: string }
}

test('a chart of a sheet is moved, copied into a report and saved there, and stays a chart', async ({ openPage }) => {
  const page = await openPage('about:blank')
  const [inSheet, inText] = [new SheetUser(page), new DocumentUser(page)]

  await inSheet.open('charts')
  const bytes = await inSheet.bytes()
  await inSheet.tap(200, 300)
  const place = () =>
    inSheet.ask(editor => {
      const { kind, value } = editor.zyl_getSelectedDrawings()!
      return `${kind} ${Math.round(value.Position!.y)}`
    })
  expect(await place()).toBe('chart 54')
  await inSheet.dragOnGrid([200, 300], [200, 340])
  await expect.poll(place).not.toBe('chart 54')
  await inSheet.ask(editor => editor.zyl_Copy())
  await inSheet.pressAll('undo')
  expect(await inSheet.bytes()).toBe(bytes)
  await inSheet.open(Buffer.from(bytes))
  expect(await inSheet.bytes()).toBe(bytes)

  await inText.open('report')
  const countCharts = () =>
    inText.ask(editor => {
      const count = ({ content = [], elements = content, graphic }: Held): number =>
        elements.reduce((sum, held) => sum + count(held), graphic?.kind === 'chart' ? 1 : 0)
      return count(editor.document as unknown as Held)
    })
  expect(await countCharts()).toBe(1)
  await page.touchscreen.tap(200, 130)
  await inText.ask(editor => editor.zyl_Paste())
  await expect.poll(countCharts).toBe(2)
  const saved = await inText.saveToQuit()
  await inText.open(saved)
  expect(await countCharts()).toBe(2)
})
