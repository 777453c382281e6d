/*
 * Tests slide shows in a browser: moving between slides, playing a video, returning to a changed
 * slide, and working with a presenter's window. The first two tests act through a
 * PresentationUser, and the others use a debug page whose editor is a global variable. The state
 * of a show is read from its player, which is the cover of the editor's page while the show runs.
 * A tap during a transition would only end the transition, so the tests wait for the expected
 * slide and often also for the movement to stop.
 */
import type { Locator, Page } from 'playwright-core'
import { expect, vi } from 'vitest'
import type { PresentationEditor } from '../../src/engine/slide/editor/presentation-editor'
import type { SlideShowPlayer } from '../../src/engine/slide/show/slide-show-player'
import { PresentationUser } from './editor-user'
import { fingersOf } from './fingers'
import { awaitedLater, test } from './page-test'

/** Returns the index of the slide in the running show, "end" after the last slide, or "none" if no show is running. */
const shown = (user: PresentationUser) =>
  user.ask(({ page }) => {
    // The page has no cover when no show is running, and the player has no current slide after the
    // last one. The operator ?? keeps index 0, which || would turn into "end".
    const player = page!.cover as SlideShowPlayer | undefined
    return player ? (player.current?.slide.index ?? 'end') : 'none'
  })

/**
 * Ends a show with its close button. The button is hidden 2 s after the last touch, so a slow machine taps again. Each
 * such tap also shows the next slide, so the show must not be near its end.
 */
const endByButton = (page: Page, button: Locator) =>
  vi.waitFor(
    async () => {
      // This tap makes the button appear. If the button can't be tapped within 2 s, the second
      // step fails and waitFor repeats both, for up to a minute.
      await page.touchscreen.tap(200, 500)
      await button.tap({ timeout: 2000, force: true })
    },
    { timeout: 60_000 },
  )

/**
 * This is also false if no show is running, so a test should first check which slide is shown.
 */
const isMoving = (user: PresentationUser) =>
  user.ask(({ page }) => (page!.cover as SlideShowPlayer | undefined)?.transition.IsPlaying === true)

test('a slide show can be controlled with taps, swipes, links and a rotated phone, and ended in three ways', async ({
  openPage,
}) => {
  const user = new PresentationUser(await openPage('about:blank'))
  const { page, frame } = user
  await user.open('talk')
  const settle = () => expect.poll(() => isMoving(user)).toBe(false)
  await user.ask(editor => {
    editor.zyl_setSlideTransition({ type: 2, option: 2, duration: 300 })
    editor.zyl_applyTransitionToAll()
    // The title of the third slide links to the fifth.
    editor.zyl_goToSlide(2)
  })
  await user.tapText(0)
  // The link is added to the selection, so the text of the title must be selected before the next
  // step.
  await page.keyboard.press('Control+a')
  const last = await user.ask(editor => {
    // The number in the address counts from 0, like the indexes here. The 4 therefore leads to the
    // fifth slide, which the test later sees as 4.
    editor.zyl_addHyperlink({ address: 'ppaction://hlinksldjumpslide4' })
    editor.zyl_goToSlide(0)
    // Hidden slides at the end don't count as the last slide. If the last of ten slides were
    // hidden, the result would be 8, and the End key would have to lead there.
    return editor.presentation.slides.findLastIndex(({ isHidden }) => !isHidden)
  })
  const countSteps = () => user.ask(({ history }) => history.points.length)
  // Counted after the edits above, so an equal number at the end shows that the shows added no
  // undo steps.
  const steps = await countSteps()
  const start = async () => {
    await user.openPanel('settings')
    await user.choose('Start the show')
    await expect.poll(() => shown(user)).not.toBe('none')
  }

  await start()
  await expect.poll(() => shown(user)).toBe(0)
  // A tap during a transition would only end the transition.
  await settle()
  await page.touchscreen.tap(200, 150)
  await expect.poll(() => shown(user)).toBe(1)
  await page.setViewportSize({ width: 844, height: 390 })
  await settle()
  // A swipe to the left leads to the next slide, and the one to the right below leads back.
  await user.drag([500, 200], [300, 200])
  await expect.poll(() => shown(user)).toBe(2)
  await settle()
  await user.drag([300, 200], [500, 200])
  await expect.poll(() => shown(user)).toBe(1)
  await page.setViewportSize({ width: 390, height: 844 })
  await settle()
  await page.touchscreen.tap(200, 150)
  await expect.poll(() => shown(user)).toBe(2)
  await settle()

  // Finds a point on the linked title: 10 units inside its left edge, at half its height. The
  // point is relative to the show, but a touch needs a position on the page, so the corner of the
  // show is added below.
  const title = await user.ask(({ page: view }) => {
    const player = view!.cover as SlideShowPlayer
    const { left, top, bottom } = player.current!.slide.drawings[0]!.bounds
    return player.canvas.toScreen({ x: left + 10, y: (top + bottom) / 2 })
  })
  const corner = await frame.locator('#slide_show').boundingBox()
  await page.touchscreen.tap(corner!.x + title.x, corner!.y + title.y)
  await expect.poll(() => shown(user)).toBe(4)
  await settle()

  // Two fingers don't change the slide, and no key moves the focus out of the show.
  const fingers = await fingersOf(page)
  // The fingers move apart, from a distance of 100 pixels to 300. Each one travels 100 pixels
  // sideways, but together they must not count as a swipe.
  await fingers(
    [
      [150, 600],
      [250, 600],
    ],
    [
      [50, 600],
      [350, 600],
    ],
  )
  // If this moved the focus out of the show, the End key below would not reach it.
  await page.keyboard.press('Tab')
  expect(await shown(user)).toBe(4)
  await page.keyboard.press('End')
  await expect.poll(() => shown(user)).toBe(last)
  await settle()
  await page.keyboard.press('ArrowRight')
  await expect.poll(() => shown(user)).toBe('end')
  await page.touchscreen.tap(200, 500)
  await expect.poll(() => shown(user)).toBe('none')
  // The next show begins where this one did.
  expect(await user.ask(editor => editor.presentation.currentIndex)).toBe(0)

  await start()
  await page.evaluate('JS_tryClosePopup()')
  await expect.poll(() => shown(user)).toBe('none')
  await start()
  // The show has just begun, so the repeated taps of endByButton have enough slides left. This is
  // the third way to end a show, after a tap behind the last slide and the back key.
  await endByButton(page, frame.getByLabel('End show'))
  await expect.poll(() => shown(user)).toBe('none')
  await frame.locator('#slide_show').waitFor({ state: 'detached' })
  expect(await countSteps()).toBe(steps)
})

test('a video in a slide show plays at its place, also on a rotated phone, and swipes on it change the slide', async ({
  openPage,
}) => {
  const user = new PresentationUser(await openPage('about:blank'))
  const { page, frame } = user
  await user.open('talk')
  await user.ask(({ presentation }) => {
    // A minute of silence, as a WAV file.
    const silence = new Uint8Array(480_000).fill(128)
    const [riff, wave, format, data] = [0x46464952, 0x45564157, 0x20746d66, 0x61746164]
    const sound = [16, 0x10001, 8000, 8000, 0x80001] as const
    // These eleven 32-bit numbers form a header of 44 bytes. The first size counts what follows
    // it: 36 bytes of header and 480,000 of sound, so 480,036. With 8000 samples of one byte per
    // second, the sound lasts 60 s. Samples of 8 bits have no sign, so silence is the middle value
    // 128.
    const header = Int32Array.of(riff, silence.length + 36, wave, format, ...sound, data, silence.length)
    const drawing = presentation.slides[0]!.drawings[1]!
    const media = { type: 8, fileName: URL.createObjectURL(new Blob([header, silence])) }
    const nonVisual = drawing.props.nonVisual.copy()
    Object.assign(nonVisual, { nvPr: nonVisual.nvPr.copy().setFromObject({ media }) })
    Object.assign(drawing, { props: Object.assign(drawing.props.copy(), { nonVisual }) })
  })
  await user.openPanel('settings')
  await user.choose('Start the show')
  await expect.poll(() => shown(user)).toBe(0)
  // Calculates from the drawing where the video must be: both corners are converted to pixels, and
  // their difference gives the size. boxOfFilm measures the real element in the same form, and
  // both round, so fractions of a pixel don't matter.
  const placeOfFilm = () =>
    user.ask(({ page: view }) => {
      const { canvas, current } = view!.cover as SlideShowPlayer
      const { left, top, right, bottom } = current!.slide.drawings[1]!.bounds
      const [from, to] = [canvas.toScreen({ x: left, y: top }), canvas.toScreen({ x: right, y: bottom })]
      return [from.x, from.y, to.x - from.x, to.y - from.y].map(Math.round)
    })
  const film = frame.locator('#slide_show video')
  const boxOfFilm = () =>
    film.evaluate(video => {
      const { x, y, width, height } = video.getBoundingClientRect()
      return [x, y, width, height].map(Math.round)
    })
  const plays = () =>
    expect.poll(() => film.evaluate((video: HTMLVideoElement) => video.currentTime)).toBeGreaterThan(0)
  const [x = 0, y = 0, width = 0, height = 0] = await placeOfFilm()
  const corner = await frame.locator('#slide_show').boundingBox()
  await page.touchscreen.tap(corner!.x + x + width / 2, corner!.y + y + height / 2)
  await plays()
  expect(await boxOfFilm()).toEqual([x, y, width, height])
  await page.setViewportSize({ width: 844, height: 390 })
  // The expected place in the next line is read once, before its poll begins. Without this wait,
  // it could still be the place from before the rotation.
  await expect.poll(async () => (await placeOfFilm())[2]).toBeGreaterThan(width)
  await expect.poll(boxOfFilm).toEqual(await placeOfFilm())
  // The video can temporarily fill the whole screen.
  await film.evaluate(video => video.requestFullscreen())
  await film.evaluate(({ ownerDocument }) => ownerDocument.exitFullscreen())
  // The key press now goes to the video first, and must still change the slide.
  await film.focus()
  await page.keyboard.press('PageDown')
  await expect.poll(() => shown(user)).toBe(1)
  await film.waitFor({ state: 'detached' })
  await page.keyboard.press('PageDown')
  await expect.poll(() => shown(user)).toBe(2)

  // Taps on a video control the video, but swipes change the slide.
  await page.keyboard.press('Home')
  await expect.poll(() => shown(user)).toBe(0)
  // The phone is still in landscape format, so the place and the corner from the beginning no
  // longer apply.
  const [left = 0, top = 0, wide = 0] = await placeOfFilm()
  const turned = await frame.locator('#slide_show').boundingBox()
  const right = turned!.x + left + wide - 20
  const upper = turned!.y + top + 10
  await page.touchscreen.tap(right, upper)
  // While the video starts, the page can be busy for so long that the browser drops the touches.
  await plays()
  await user.settle()
  // The swipe begins where the tap was and covers half the width of the video, so it stays on the
  // video.
  await user.drag([right, upper], [right - wide / 2, upper])
  await expect.poll(() => shown(user)).toBe(1)
})

/**
 * The type of the global window doesn't know the editor of the debug pages, so the scripts cast
 * the window to this type.
 */
interface ShowWindow {
  readonly editor: PresentationEditor
}

test('a slide show returns to a slide as it looks now, even if the slide was changed in the meantime', async ({
  openPage,
}) => {
  const page = await openPage('editor91/debug/slides.html')
  await page.waitForSelector('body[data-ready]')
  await page.evaluate(async () => {
    const { editor } = window as unknown as ShowWindow
    editor.zyl_goToSlide(1)
    // A transition of one minute doesn't end by itself between the steps, so the key presses
    // decide when it ends.
    editor.zyl_setSlideTransition({ type: 1, duration: 60_000 })
    await editor.zyl_startShow()
  })
  // The first key press ends the transition, and so does the last one.
  for (const key of ['PageDown', 'PageUp']) await page.keyboard.press(key)
  // The slide is changed in the editor while the show is still running. If the show used an
  // earlier picture of the slide, the new shape would be missing.
  await page.evaluate(() => {
    const { editor } = window as unknown as ShowWindow
    editor.zyl_goToSlide(0)
    editor.AddShapeOnCurrentPage('rect')
  })
  await page.keyboard.press('PageUp')
  const blueness = () =>
    page.evaluate(() => {
      const { canvas } = ((window as unknown as ShowWindow).editor.page!.cover as SlideShowPlayer).canvas
      // Blue minus red is 0 for white, grey and black, for example 255 - 255. A clearly positive
      // result means that the blue shape covers the middle.
      const middle = canvas.getContext('2d')!.getImageData(canvas.width / 2, canvas.height / 2, 1, 1)
      return middle.data[2]! - middle.data[0]!
    })
  await expect.poll(blueness).toBeGreaterThan(50)
})

test("a slide show can be controlled from the presenter's window, but not by other messages", async ({ openPage }) => {
  const page = await openPage('editor91/debug/slides.html')
  await page.waitForSelector('body[data-ready]')
  // The wait begins before the tap, because the event could otherwise pass before anyone listens.
  const opened = page.context().waitForEvent('page')
  await page.locator('#presenter').tap()
  const speaker = await opened
  await speaker.locator('#dem_id_slides').waitFor()
  // Asks the player of each window for its slide and its number of strokes. A window without a
  // player gives undefined, which doesn't match, so bothShow goes on polling.
  const slides = () =>
    Promise.all(
      [page, speaker].map(shownPage =>
        shownPage.evaluate(() => {
          const player = (window as unknown as ShowWindow).editor.page!.cover as SlideShowPlayer | undefined
          return player && [player.shownIndex, player.drawings.owner.getDrawings().length]
        }),
      ),
    )
  const bothShow = (slide: number, strokes: number) =>
    expect.poll(slides).toEqual([
      [slide, strokes],
      [slide, strokes],
    ])
  await bothShow(0, 0)
  await speaker.keyboard.press('ArrowRight')
  await bothShow(1, 0)
  // Taps on the slides are handled by the presenter's window.
  await page.touchscreen.tap(200, 400)
  await bothShow(2, 0)
  await expect.poll(() => speaker.locator('#dem_id_slides').innerText()).toBe('Slide 3 of 12')

  // While the menu is open, the page listens for clicks outside it.
  const clickListeners = await speaker.evaluateHandle(() => {
    // The set stays in the presenter's window, and the handle refers to it, so later counts see
    // its current size. Listeners added earlier are not recorded, so this must run before the menu
    // opens.
    const listeners = new Set<unknown>()
    const { addEventListener, removeEventListener } = document
    document.addEventListener = (...args: Parameters<typeof addEventListener>) => {
      if (args[0] === 'click') listeners.add(args[1])
      // The original function is still called, so the menu works as usual while its listeners are
      // recorded.
      addEventListener.apply(document, args)
    }
    document.removeEventListener = (...args: Parameters<typeof removeEventListener>) => {
      listeners.delete(args[1])
      removeEventListener.apply(document, args)
    }
    return listeners
  })
  const countListeners = () => clickListeners.evaluate(listeners => listeners.size)
  await speaker.locator('#dem_id_draw_menu_trigger').click()
  expect(await countListeners()).toBe(1)
  await speaker.locator('[data-tool=pen]').click()
  expect(await countListeners()).toBe(0)
  await speaker.mouse.move(100, 200)
  await speaker.mouse.down()
  // The intermediate positions give the pen several moves, as a real stroke would.
  await speaker.mouse.move(250, 260, { steps: 5 })
  await speaker.mouse.up()
  await bothShow(2, 1)
  await speaker.locator('#dem_id_draw_menu_trigger').click()
  await speaker.locator('[data-tool=erase-all]').click()
  await bothShow(2, 0)

  // A message from anywhere else has no effect.
  await page.evaluate(() => window.postMessage(JSON.stringify({ reporter_command: 'go', slide: 5 }), location.origin))
  // From slide 2, this leads to 1. If the message had been obeyed, the show would have left slide
  // 2 and the result would differ.
  await speaker.keyboard.press('PageUp')
  await bothShow(1, 0)
  // Listening starts before the show ends, since the window could close before a later call begins
  // to wait.
  const isClosed = awaitedLater(speaker.waitForEvent('close'))
  await page.evaluate(() => (window as unknown as ShowWindow).editor.zyl_endShow())
  await isClosed
  await expect.poll(async () => page.locator('#slide_show').count()).toBe(0)
})

test("a slide show can be ended if the presenter's window doesn't load", async ({ openPage }) => {
  const page = await openPage('editor91/debug/slides.html')
  await page.waitForSelector('body[data-ready]')
  await page.evaluate(() => {
    // The original function must be kept first. If the replacement called window.open, it would
    // call itself without end.
    const { open } = window
    window.open = () => open('about:blank', '_blank', 'popup')
  })
  await page.locator('#presenter').tap()
  await page.locator('#dem_id_wait_reporter').waitFor()
  // The blank window may now be in front, but the next taps are meant for the page with the show.
  await page.bringToFront()
  await page.locator('#dem_id_wait_reporter').tap()
  // On this page the show is not inside a frame, so the button is looked up on the page itself.
  await endByButton(page, page.getByLabel('End show'))
  await page.locator('#slide_show').waitFor({ state: 'detached' })
})
