/*
 * Enters check marks while the connection is off, and counts dark pixels in a screenshot of the
 * cell, first without the font and then with it.
 */
import { createCanvas, loadImage } from '@napi-rs/canvas'
import { expect } from 'vitest'
import { SheetUser } from './editor-user'
import { stableBox, test, textIsStable } from './page-test'

test('text whose font could not be loaded offline appears when the connection is back', async ({
  openPage,
  pageErrors,
}) => {
  const user = new SheetUser(await openPage('about:blank'))
  const { page, grid } = user
  await user.open('budget')
  await user.select('B20')
  // The workbook is open by now, so only what the new text needs is missing.
  await page.context().setOffline(true)
  await user.frame.getByLabel('Cell content').fill('✓✓✓')
  await page.keyboard.press('Enter')

  const [area, cell] = [await stableBox(grid), await user.boxOf('B20')]
  // Leaves out 2 px at each edge, so that lines around the cell don't count as text.
  const clip = { x: area.x + cell.x + 2, y: area.y + cell.y + 2, width: cell.width - 4, height: cell.height - 4 }
  const darkPixels = async () => {
    const picture = await loadImage(await page.screenshot({ clip }))
    const context = createCanvas(picture.width, picture.height).getContext('2d')
    context.drawImage(picture, 0, 0)
    const { data } = context.getImageData(0, 0, picture.width, picture.height)
    // Looks at the first of four bytes per pixel, which is red.
    return data.filter((value, index) => index % 4 === 0 && value < 100).length
  }
  // The dialog says that another font shows the text, but here no font does.
  await user.choose('OK')
  // Moves the selection away from the cell in the picture.
  await user.select('D20')
  await textIsStable(page)
  expect([await darkPixels(), pageErrors.splice(0).length]).toEqual([0, expect.not.closeTo(0)])
  await page.context().setOffline(false)
  await expect.poll(darkPixels).toBeGreaterThan(20)
})
