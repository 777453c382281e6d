/*
 * Drives the presentation editor in a browser with fingers, keys and direct calls, and asks the
 * editor about the result. `openPresentation` comes first in each test: it waits until the debug
 * page is ready and returns helpers that belong to this page. Questions run inside the page, so
 * what they need has to be in their own source or on the window. Gestures and layout take effect
 * some time after the call, which is why many states are polled rather than read once.
 */
import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import type { PresentationEditor } from '../../src/engine/slide/editor/presentation-editor'
import { fingersOf, timedTaps, type Finger } from './fingers'
import { stableBox, test, textIsStable } from './page-test'
import { pictureOfPages } from './seen-pages'

/**
 * Globals that the debug page provides. The casts to this type aren't checked, so a renamed global
 * shows up only when a test runs.
 */
interface SlidesWindow {
  readonly editor: PresentationEditor
  /** Returns the payload of the presentation in its current state. */
  save(): string
}

type OpenPage = (address: string) => Promise<Page>

async function openPresentation(openPage: OpenPage, query = '') {
  const page = await openPage(`editor91/debug/slides.html${query}`)
  await page.waitForSelector('body[data-ready]')
  await textIsStable(page)
  const drag = await fingersOf(page)
  // Sends the source of the function to the page and calls it there, so it can't use variables of
  // the test. The answer has to be serializable: numbers and arrays are, drawings with their
  // methods aren't. A returned promise is awaited.
  const ask = <Answer>(question: (window: SlidesWindow) => Answer): Promise<Answer> =>
    page.evaluate(`(${String(question)})(window)`)
  /** Returns the middle of a drawing on the current slide, in pixels of the page. */
  const middleOf = (index: number): Promise<Finger> =>
    page.evaluate(index => {
      const { presentation, page: shown } = (window as unknown as SlidesWindow).editor
      const { left, top, right, bottom } = presentation.currentPage!.drawings[index]!.bounds
      const view = shown!.slide.view.getBoundingClientRect()
      // `toScreen` counts from the corner of the view, so the position of the view is added. If
      // the view starts at 10 and the middle is at 150 inside it, the finger goes to 160.
      const { x, y } = shown!.slide.toScreen({ x: (left + right) / 2, y: (top + bottom) / 2 })
      return [view.left + x, view.top + y]
    }, index)
  return {
    page,
    drag,
    ask,
    middleOf,
    current: () => ask(({ editor }) => editor.presentation.currentIndex),
    titles: () => ask(({ editor }) => editor.zyl_getSlides().map(({ title }) => title)),
    tap: async (finger: Finger) => drag([finger], [finger], { steps: 0 }),
  }
}

// One long session, in which later steps build on what earlier ones left. `before` is saved ahead
// of the first gesture, and the last line compares it with the state after undoing.
test('fingers can change slides, type, move, zoom and reorder, and undo reverts everything', async ({ openPage }) => {
  const { page, drag, ask, middleOf, current, titles, tap } = await openPresentation(openPage)
  const save = () =>
    ask(({ save }) => {
      // A saved file contains the time at which it was written.
      const { toISOString } = Date.prototype
      Date.prototype.toISOString = () => '2026-01-01T00:00:00.000Z'
      try {
        return save()
      } finally {
        Date.prototype.toISOString = toISOString
      }
    })
  const before = await save()
  await drag([[200, 500]], [[200, 320]])
  await expect.poll(current).toBe(1)
  await drag([[60, 250]], [[300, 250]])
  await expect.poll(current).toBe(0)

  await tap(await middleOf(0))
  // Keys pressed before the editor is writing wouldn't reach the title. `End` then moves the caret
  // behind its text, so the typed words are appended.
  await expect.poll(() => ask(({ editor }) => editor.page!.isWriting)).toBe(true)
  await page.keyboard.press('End')
  await page.keyboard.type(' is long')
  await expect.poll(async () => (await titles())[0]).toBe('The garden in winter is long')

  const notes = await stableBox(page.locator('#id_notes_view'))
  // The first line is close to the line that changes the height of the notes.
  await tap([notes.x + 60, notes.y + 12])
  // The title was being edited until now, so `isWriting` was already true before this tap. Only
  // together with `isInNotes` does it show that the caret has moved.
  await expect.poll(() => ask(({ editor }) => editor.page!.isInNotes && editor.page!.isWriting)).toBe(true)
  await page.keyboard.type('Smile')
  await expect.poll(() => ask(({ editor }) => editor.input.textAroundCaret(9).before)).toMatch(/Smile$/)
  // The callback is registered before everything is selected, because selecting opens the menu.
  // `ask` waits for the promise, so the test runs into its time limit if no menu opens.
  const [menuTop, slideHeight] = await ask(
    ({ editor }) =>
      new Promise<readonly [number, number]>(resolve => {
        const menuOpened = (_x: number, y: number) => resolve([y, editor.page!.slide.size.height])
        editor.zyl_registerCallback('zyl_onShowPopMenu', menuOpened)
        editor.zyl_selectAll()
      }),
  )
  expect(menuTop).toBeGreaterThan(slideHeight)

  await ask(({ editor }) => editor.zyl_goToSlide(5))
  const [x, y] = await middleOf(1)
  await tap([x, y])
  await expect.poll(() => ask(({ editor }) => editor.drawings!.selectedDrawings.length)).toBe(1)
  await drag([[x, y]], [[x + 40, y + 30]])
  // Distance between the drawing and the place where the finger left it. If snapping moves it by
  // another 3 and 4 pixels, this is 5, which passes. A drawing that didn't move would be 50 away.
  const missed = async () => {
    const moved = await middleOf(1)
    return Math.hypot(moved[0] - x - 40, moved[1] - y - 30)
  }
  // Drawings snap to others near them.
  await expect.poll(missed).toBeLessThan(10)

  // A finger that has rested next to the drawings draws a rectangle, which selects the drawings inside.
  const [second, last] = [await middleOf(2), await middleOf(4)]
  await drag([[second[0] - 36, second[1] + 110]], [[last[0] + 40, last[1] - 35]], { rest: 900 })
  const selected = ({ editor: { drawings, presentation } }: SlidesWindow) =>
    drawings!.selectedDrawings.map(drawing => presentation.currentPage!.drawings.indexOf(drawing))
  await expect.poll(() => ask(selected)).toEqual([2, 3, 4])

  const zoom = () => ask(({ editor }) => editor.page!.slide.zoom)
  const fitting = await zoom()
  // The distance between the fingers doubles, from about 141 to 283 pixels. The check accepts a
  // smaller effect, from a factor of 1.5.
  await drag(
    [
      [150, 300],
      [250, 400],
    ],
    [
      [100, 250],
      [300, 450],
    ],
  )
  await expect.poll(zoom).toBeGreaterThan(1.5 * fitting)
  // At the edge of the view, a dragged drawing moves the slide in small steps.
  const scrolled = () => ask(({ editor }) => editor.page!.slide.scroll.x)
  const start = await scrolled()
  await ask(({ editor: { page } }) => {
    const { slide } = page!
    slide.scrollAtEdge(slide.toPage({ x: slide.size.width, y: 100 }))
  })
  await expect.poll(scrolled).toBeGreaterThan(start)
  expect((await scrolled()) - start).toBeLessThan(20)
  // The fingers end at less than a seventh of their distance, far more than it takes to reverse
  // the doubling. The zoom still has to be exactly the fitting one, so it must stop there instead
  // of going lower.
  await drag(
    [
      [50, 200],
      [350, 500],
    ],
    [
      [180, 330],
      [220, 370],
    ],
  )
  await expect.poll(zoom).toBe(fitting)

  // The strip shows the current slide. A finger that has rested on this slide drags it along.
  const strip = await stableBox(page.locator('#id_thumbnails'))
  const order = await titles()
  await drag([[strip.x + strip.width - 60, strip.y + 50]], [[strip.x + 20, strip.y + 50]], { rest: 900 })
  await expect.poll(titles).not.toEqual(order)

  // A finger that rests beside a thumbnail, such as on its number, opens the menu for that slide.
  const left = await ask(({ editor }) => {
    editor.zyl_goToSlide(0)
    // The division turns pixels of the device into pixels of the page, which fingers use: 240
    // becomes 120 on a screen with a ratio of 2.
    return editor.page!.thumbnails.places.rectOf(1, 0)!.left / devicePixelRatio
  })
  const number: Finger = [strip.x + left + 3, strip.y + 9]
  await drag([number], [number], { rest: 900 })
  await expect.poll(current).toBe(1)
  // In a read-only presentation, moving the finger doesn't choose another slide.
  await ask(({ editor }) => editor.zyl_addRestriction(1))
  const first: Finger = [strip.x + 30, strip.y + 40]
  // The current slide is 1 here. The press on the first thumbnail has to choose 0, and moving on
  // to the number of the second must not change it back.
  await drag([first], [number], { rest: 900 })
  await expect.poll(current).toBe(0)
  await ask(({ editor }) => editor.zyl_removeRestriction(1))

  // The strip scrolls to a slide that is added after the last one.
  await ask(({ editor }) => {
    editor.zyl_goToSlide(editor.presentation.slides.length - 1)
    editor.AddSlide(0)
  })
  const isInStrip = ({ editor: { page, presentation } }: SlidesWindow) =>
    page!.thumbnails.places.visible(page!.thumbnails.scroll).last === presentation.currentIndex
  expect(await ask(isInStrip)).toBe(true)

  // The count only has to be at least as large as the number of steps, because undo must change
  // nothing once no step is left.
  for (let step = 0; step < 40; step++) await ask(({ editor }) => editor.zyl_undo())
  expect(await save()).toBe(before)
})

test('after a change of slides, the slide is drawn first, and notes and thumbnails one frame later', async ({
  openPage,
}) => {
  const { page } = await openPresentation(openPage)
  const frames = await page.evaluate(async () => {
    const { editor } = window as unknown as SlidesWindow
    const { slide, notes, thumbnails } = editor.page!
    const first = new Map<string, number>()
    let frame = 0
    // Replaces a method on the object itself and notes the frame of its first call. The call is
    // still passed on with its owner as `this`, so drawing works as usual.
    const watch = <Step extends string>(
      name: string,
      owner: Record<Step, (...parameters: never[]) => unknown>,
      step: Step,
    ) => {
      const before = owner[step]
      owner[step] = (...parameters) => {
        if (!first.has(name)) first.set(name, frame)
        return before.apply(owner, parameters)
      }
    }
    watch('slide', slide.pictures, 'update')
    watch('notes', notes.pictures, 'update')
    watch('small slides', thumbnails, 'draw')
    editor.zyl_goToSlide(3)
    // The count is 0 during `zyl_goToSlide` and for frame callbacks requested there, because those
    // run before the loop's own callback in the same frame. Work that they request for the next
    // frame sees 1.
    for (; frame < 5; frame++) await new Promise(requestAnimationFrame)
    return [...first]
  })
  expect(frames).toEqual([
    ['slide', 0],
    ['notes', 1],
    ['small slides', 1],
  ])
})

test('a phone in landscape format shows thumbnails beside the slide, and a soft keyboard leaves room for one area', async ({
  openPage,
}) => {
  const { page, ask, tap } = await openPresentation(openPage)
  // Tells for the slide, the notes and the thumbnails whether they take up any space. A panel of
  // 390 by 0 pixels gives a product of 0 and counts as hidden.
  const areas = () =>
    page.evaluate(() =>
      ['id_main_parent', 'id_panel_notes', 'id_panel_thumbnails'].map(id => {
        const { clientWidth, clientHeight } = document.getElementById(id)!
        return clientWidth * clientHeight > 0
      }),
    )
  expect(await areas()).toEqual([true, true, true])
  await page.setViewportSize({ width: 844, height: 390 })
  await expect.poll(areas).toEqual([true, false, true])
  // The lower page stands for an open keyboard. Here the slide keeps the room, but after the tap
  // on the notes below, the same size leaves only the notes.
  await page.setViewportSize({ width: 390, height: 300 })
  await expect.poll(areas).toEqual([true, false, false])
  await page.setViewportSize({ width: 390, height: 844 })
  const notes = await stableBox(page.locator('#id_notes_view'))
  await tap([notes.x + 60, notes.y + 30])
  await page.setViewportSize({ width: 390, height: 300 })
  await expect.poll(areas).toEqual([false, true, false])

  // The caret stays beside its letter when wider notes have fewer lines, and no underline is left where a word was.
  await page.keyboard.type('Smile at the people in the last row. '.repeat(3))
  await ask(({ editor }) => editor.input.replaceAroundCaret(0, 0, 'Wave', 4))
  const caretTop = () => ask(({ editor }) => editor.page!.notes.caretOnPage!.y)
  const underlines = () => ask(({ editor }) => editor.page!.notes.composedText.length)
  const upright = await caretTop()
  expect(await underlines()).toBe(1)
  await page.setViewportSize({ width: 844, height: 180 })
  await expect.poll(caretTop).toBeLessThan(upright)
  expect(await underlines()).toBe(0)

  // Without the keyboard, the notes stay until another slide is shown.
  await page.setViewportSize({ width: 844, height: 280 })
  await expect.poll(areas).toEqual([true, true, true])
  await ask(({ editor }) => editor.zyl_goToSlide(1))
  await expect.poll(areas).toEqual([true, false, true])

  // Undo shows what it changes.
  await ask(({ editor }) => editor.zyl_goToSlide(0))
  // The last change was made in the notes of slide 0, and their area is hidden at this moment.
  // Undoing the change has to bring the area back.
  await ask(({ editor }) => editor.zyl_undo())
  await expect.poll(areas).toEqual([true, true, true])
})

test('rotating the phone while typing shows the slide in full width, and a keyboard does not make it smaller', async ({
  openPage,
}) => {
  const { page, ask, tap, middleOf } = await openPresentation(openPage)
  const zoom = () => ask(({ editor }) => editor.page!.slide.zoom)
  const upright = await zoom()
  await page.setViewportSize({ width: 844, height: 390 })
  await expect.poll(zoom).toBeGreaterThan(upright)
  await tap(await middleOf(0))
  await expect.poll(() => ask(({ editor }) => editor.page!.isWriting)).toBe(true)
  const turned = await zoom()
  await page.setViewportSize({ width: 844, height: 200 })
  // Waits until the layout has followed the lower page. Without this, the zoom could be compared
  // before anything had changed.
  await expect.poll(() => ask(({ editor }) => editor.page!.slide.size.height)).toBeLessThan(200)
  expect(await zoom()).toBe(turned)
  await page.setViewportSize({ width: 390, height: 844 })
  await expect.poll(async () => Math.abs((await zoom()) - upright)).toBeLessThan(2)
})

test('a finger can widen a column of a table, and undo restores its width', async ({ openPage }) => {
  const { ask, drag, tap, middleOf } = await openPresentation(openPage)
  // Goes to the first slide that has a table, and returns the index of the table among its
  // drawings. `placeOf` is declared inside because only the source of this function reaches the
  // page.
  const table = await ask(({ editor }) => {
    const placeOf = (page: { readonly drawings: readonly { readonly kind: string }[] }) =>
      page.drawings.findIndex(({ kind }) => kind === 'tableFrame')
    editor.zyl_goToSlide(editor.presentation.slides.findIndex(page => placeOf(page) >= 0))
    return placeOf(editor.presentation.currentPage!)
  })
  await tap(await middleOf(table))
  const columns = () => ask(({ editor }) => editor.page!.slide.table.table?.columns.map(Math.round))
  await expect.poll(columns).toHaveLength(3)
  const [first = 0, second = 0, third = 0] = (await columns()) ?? []
  const dot = await ask(({ editor }): Finger => {
    const { view, table, tableHandles } = editor.page!.slide
    const { center } = tableHandles['handles'](table.table!).find(({ kind }) => kind === 'column')!
    const { left, top } = view.getBoundingClientRect()
    return [left + center.x, top + center.y]
  })
  await drag([dot], [[dot[0] + 20, dot[1]]])
  await expect.poll(async () => (await columns())?.[0]).toBeGreaterThan(first + 5)
  const [wider = 0, narrower = 0, same] = (await columns()) ?? []
  // The second column loses what the first one gains, and the third keeps its width. Rounding can
  // shift the sum by 1: widths of 50.4 and 50.4 give 100, but 60.6 and 40.2 give 101.
  expect([Math.abs(wider + narrower - first - second) <= 1, same]).toEqual([true, third])
  await ask(({ editor }) => editor.zyl_undo())
  await expect.poll(columns).toEqual([first, second, third])
  // A tap there isn't meant for the table.
  await tap(dot)
  await expect.poll(columns).toBeUndefined()
})

test('the icon of a selected comment can be dragged, but stays on the slide', async ({ openPage }) => {
  const { ask, drag, tap } = await openPresentation(openPage)
  await ask(({ editor }) =>
    editor.zyl_goToSlide(editor.presentation.slides.findIndex(({ slideComments }) => slideComments.length > 0)),
  )
  const position = () =>
    ask(({ editor }) => {
      const { x, y } = editor.presentation.currentPage!.slideComments[0]!
      return [x, y].map(Math.round)
    })
  const icon = (): Promise<Finger> =>
    ask(({ editor }) => {
      const { slide } = editor.page!
      const { x, y } = editor.presentation.currentPage!.slideComments[0]!
      const view = slide.view.getBoundingClientRect()
      const onView = slide.toScreen({ x: x + 2, y: y + 2 })
      return [view.left + onView.x, view.top + onView.y]
    })
  const start = await position()
  const [x, y] = await icon()
  await tap([x, y])
  await drag([[x, y]], [[x + 100, y + 60]])
  await expect.poll(position).not.toEqual(start)
  const moved = await icon()
  expect(Math.hypot(moved[0] - x - 100, moved[1] - y - 60)).toBeLessThan(2)
  await drag([moved], [[5, moved[1]]])
  await expect.poll(async () => (await position())[0]).toBe(0)
  // One undo for each of the two drags. The tap that selected the comment adds no step.
  for (const _step of [1, 2]) await ask(({ editor }) => editor.zyl_undo())
  expect(await position()).toEqual(start)
})

test('after random edits, the slide and the thumbnails look as if they were drawn from scratch', async ({
  openPage,
}) => {
  const { page } = await openPresentation(openPage)
  // Functions that run in the page can't see imports, so the source of this one is put on the
  // window first.
  await page.evaluate(`window.pictureOfPages = ${String(pictureOfPages)}`)
  const pictures = await page.evaluate(async () => {
    const { editor, pictureOfPages: readSlide } = window as unknown as SlidesWindow & {
      pictureOfPages: typeof pictureOfPages
    }
    const shown = editor.page!
    /** Returns pictures of the slide and the thumbnails, without the cursor and the handles. */
    const read = () => [readSlide(shown.slide.viewer), shown.thumbnails.canvas.toDataURL()]
    /**
     * Waits until the pictures no longer change. Thumbnails are drawn when nothing has changed for a while, one in each
     * frame.
     */
    const settle = async () => {
      // Starts with an empty list, which differs from any real reading, so at least two readings
      // are made before they can agree.
      for (let before: readonly string[] = []; ;) {
        await new Promise(done => setTimeout(done, 350))
        // A frame can take longer than this time on a busy machine.
        for (let frame = 0; frame < 3; frame++) await new Promise(requestAnimationFrame)
        const now = read()
        if (now.join() === before.join()) return
        before = now
      }
    }
    let seed = 11
    // The fixed seed repeats the same choices in each run. The first state is 11 * 48271 = 530981,
    // and the products stay far below 2^53, so the remainders are exact. An additional call shifts
    // the choices after it.
    const random = (below: number) => (seed = (seed * 48_271) % 2_147_483_647) % below
    const edits = [
      () => 'gypsy (ÅÉ)'.split('').forEach(letter => editor.input.replaceAroundCaret(0, 0, letter, 0)),
      () => editor.zyl_undo(),
      () => editor.zyl_goToSlide(random(9)),
      () => editor.zyl_setTheme(random(3)),
      () => editor.zyl_duplicateSlides(),
      () => editor.zyl_removeSlides(),
    ]
    const found: string[][][] = []
    for (let round = 0; round < 24; round++) {
      const { width, height } = shown.slide.size
      const point = { x: random(width), y: random(height) }
      shown.slide.press(point, { isFinger: true, presses: 1 })?.end(point)
      edits[random(edits.length)]!()
      await new Promise(done => requestAnimationFrame(done))
      // Compares after rounds 5, 11, 17 and 23, which gives four pairs. In the rounds between, the
      // pictures are updated only by the edits, so small errors can add up and be seen.
      if (round % 6 !== 5) continue
      await settle()
      const before = read()
      shown.slide.pictures.clear()
      shown.slide.markAll()
      shown.thumbnails.pictures.clear()
      shown.thumbnails.redraw()
      await settle()
      found.push([before, read()])
    }
    return found
  })
  for (const [before, anew] of pictures) expect(before).toEqual(anew)
})

test('in read-only mode, a double tap selects a word to be copied, and a tap deselects it', async ({ openPage }) => {
  const { page, ask, middleOf } = await openPresentation(openPage)
  await ask(({ editor }) => editor.zyl_setRestriction(1))
  const [title, tap, now] = [await middleOf(0), await timedTaps(page), Date.now()]
  // The times are passed along, so these taps count as 100 ms apart even on a slow machine. The
  // tap at 2000 comes too late to belong to the double tap.
  await tap(title, now)
  await tap(title, now + 100)
  const selected = () => ask(({ editor }) => editor.zyl_getSelectedText())
  await expect.poll(selected).toMatch(/^[a-z]+$/)
  await tap([title[0], title[1] - 90], now + 2000)
  await expect.poll(selected).toBe('')
})
