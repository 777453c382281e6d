import type { Page } from 'playwright-core'
import { describe, expect } from 'vitest'
import { test } from './page-test'

const samplePage = 'editor91/debug/shell_sample.html'

/** What the screens have asked of the sample application since the last call, once something is there. */
async function requests(page: Page): Promise<string[]> {
  await page.waitForFunction('requests.length > 0')
  return page.evaluate(() => (window as unknown as { requests: string[] }).requests.splice(0))
}

const pressBackKey = (page: Page) => page.evaluate('MirvaleExt.pop_tryClose()')

async function openSample(openPage: (address: string, options?: object) => Promise<Page>, options?: object) {
  const page = await openPage(samplePage, options)
  await page.waitForSelector('#btn-edit:not(.disabled)')
  return page
}

test('a palette colour is chosen, and a mixed one is there after a reload', async ({ openPage }) => {
  const page = await openSample(openPage)
  await page.tap('#btn-edit')
  await page.locator('.color-cell[aria-label="4f81bd"]').tap()
  await page.locator('.color-cell[aria-label="c00000"]').tap()
  expect(await requests(page)).toEqual(['color 4f81bd 5', 'color c00000'])
  expect(await page.locator('.color-cell.active').count()).toBe(1)
  await page.locator('#add-new-color').tap()
  await page.reload()
  await page.waitForSelector('#btn-edit:not(.disabled)')
  await page.tap('#btn-edit')
  await page.locator('.palette-colors').last().locator('[aria-label="4f81bd"]').waitFor()
})

test('the search runs once after typing, steps on, replaces, and ends with a tap on the document', async ({
  openPage,
}) => {
  const page = await openSample(openPage)
  await page.tap('#btn-search')
  await page.keyboard.type('abc', { delay: 30 })
  const options = '"caseSensitive":false,"highlight":true}'
  expect(await requests(page)).toEqual([`search {"find":"abc",${options}`])
  await page.getByLabel('Previous result').tap()
  expect(await requests(page)).toEqual([`search {"find":"abc","forward":false,${options}`])

  await page.tap('#idx-btn-search-settings')
  await page.getByText('Find and replace', { exact: true }).tap()
  await page.getByText('Done').tap()
  await page.fill('#idx-replace-val', 'x')
  await page.tap('#replace-link')
  expect(await requests(page)).toEqual([`replace {"find":"abc","replace":"x",${options}`])
  await page.locator('#editor_sdk').tap({ position: { x: 200, y: 500 } })
  await page.locator('#idx-replace-val').waitFor({ state: 'detached' })
})

test('the context menu opens where nothing else is open, and its texts are no markup', async ({ openPage }) => {
  const page = await openSample(openPage)
  const showMenu = () => page.evaluate('Common.EditorApi.get().raise("zyl_onShowPopMenu", 150, 300)')
  await page.tap('#btn-settings')
  await showMenu()
  expect(await page.locator('#idx-context-menu-popover.modal-in').count()).toBe(0)
  await pressBackKey(page)
  await page.locator('.settings-popup').waitFor({ state: 'hidden' })
  await showMenu()
  await page.getByText('More').tap()
  await page.getByText('<b>Delete</b>').tap()
  expect(await requests(page)).toEqual(['menu delete'])
})

describe('leaving with unsaved changes', () => {
  test('asks, and the back key closes the question', async ({ openPage }) => {
    const page = await openSample(openPage)
    await page.locator('canvas').tap({ position: { x: 40, y: 16 } })
    await page.locator('#editor_sdk input').fill('Changed')
    await page.locator('#editor_sdk input').press('Enter')
    await page.tap('#btn-back')
    const question = page.getByRole('alertdialog')
    await question.getByText('Stay on this page').waitFor()
    expect(await pressBackKey(page)).toBe(1)
    await question.waitFor({ state: 'detached' })
    expect(await page.evaluate('Common.EditorApi.get().isDocumentModified()')).toBe(true)
    expect(await pressBackKey(page)).toBe(0)
  })
})

test('the theme follows the device, then the user, also after a reload', async ({ openPage }) => {
  const page = await openSample(openPage, { colorScheme: 'dark' })
  const theme = () => page.evaluate('`${document.body.className}, drawn ${editorSkin.isDark ? "dark" : "light"}`')
  expect(await theme()).toBe('theme-type-dark, drawn dark')
  await page.tap('#btn-settings')
  await page.getByText('Light', { exact: true }).tap()
  expect(await theme()).toBe('theme-type-light, drawn light')
  await page.reload()
  await page.waitForSelector('#btn-edit:not(.disabled)')
  expect(await theme()).toBe('theme-type-light, drawn light')
})
