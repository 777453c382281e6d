/*
 * Plays a slide show with real taps and compares the visible drawings after each step. The page
 * reports its state as a short string, which is polled because animations take time. The last step
 * taps a drawing itself, so its place on the slide is converted to a place on the page.
 */
import { expect } from 'vitest'
import type { SlideShowPlayer } from '../../src/engine/slide/show/slide-show-player'
import { PresentationUser } from './editor-user'
import { test } from './page-test'

/**
 * Returns the index of the slide in the running show, and a 1 for each visible drawing: "2: 1001 …". The dots mean that
 * animations are still to come.
 */
const seen = (user: PresentationUser) =>
  user.ask(({ page }) => {
    const { slide, playback } = (page!.cover as SlideShowPlayer | undefined)?.current ?? {}
    // A drawing without a playback state counts as visible; just an explicit `false` gives 0.
    const isSeen = slide?.drawings.map(drawing => playback?.stateOf(drawing)?.isVisible !== false)
    return `${slide?.index}: ${isSeen?.map(Number).join('')}${playback?.isFinished ? '' : ' …'}`
  })

test('each tap shows, moves or hides drawings, and a tap on a question shows its answer', async ({ openPage }) => {
  const user = new PresentationUser(await openPage('about:blank'))
  const { page, frame } = user
  await user.open('animations')
  await user.ask(editor => editor.zyl_goToSlide(2))
  await user.openPanel('settings')
  await user.choose('Start the show')
  await expect.poll(() => seen(user)).toBe('2: 1001 …')
  const tap = () => page.touchscreen.tap(200, 150)
  await tap()
  await expect.poll(() => seen(user)).toBe('2: 1111 …')
  await tap()
  // The move made by the first of these two taps leaves the string at "1111", so there is nothing
  // to wait for in between.
  await tap()
  // The box disappears after the circle has moved.
  await expect.poll(() => seen(user)).toBe('2: 1110')
  await tap()
  await expect.poll(() => seen(user)).toBe('3: 110')
  const question = await user.ask(({ page: view }) => {
    const player = view!.cover as SlideShowPlayer
    const { left, top, right, bottom } = player.current!.slide.drawings[1]!.bounds
    return player.canvas.toScreen({ x: (left + right) / 2, y: (top + bottom) / 2 })
  })
  // `toScreen` is used here as relative to the show, whereas the touchscreen counts from the
  // corner of the page, hence the sum.
  const corner = await frame.locator('#slide_show').boundingBox()
  await page.touchscreen.tap(corner!.x + question.x, corner!.y + question.y)
  await expect.poll(() => seen(user)).toBe('3: 111')
})
