import { expect } from 'vitest'
import { SheetUser } from './editor-user'
import { test } from './page-test'

test('a pivot table moves with its rows, is not typed into, and stands in the saved file', async ({ openPage }) => {
  const user = new SheetUser(await openPage('about:blank'))
  await user.open('sales')
  const { frame } = user
  const tryToType = async (cell: string): Promise<void> => {
    await user.select(cell)
    const text = frame.getByLabel('Cell content')
    await text.tap()
    await text.fill('West')
    await frame.getByLabel('Enter', { exact: true }).tap()
    await frame.getByText('A part of a pivot table cannot be changed.').waitFor()
    await user.choose('OK')
    await frame.getByLabel('Discard input').tap()
  }
  expect(await user.contentOf('A4')).toBe('East')
  await user.select('A1')
  await user.openPanel('edit')
  await user.choose('Cell', 'Insert rows above')
  await user.closePanel()
  expect(await user.contentOf('A5')).toBe('East')
  await tryToType('A5')
  expect(await user.contentOf('A5')).toBe('East')

  await user.open(await user.saveToQuit())
  expect(await user.contentOf('A5')).toBe('East')
  await tryToType('B2')
  expect(await user.contentOf('B2')).toBe('(All)')
})
