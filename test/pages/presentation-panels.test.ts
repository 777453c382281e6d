/*
 * Checks the panels and menus of the presentation editor in two ways. The first test wraps
 * commands of the editor, so that each choice can be compared with the call it causes and its
 * arguments. The others measure where the slide, its selected text and the menu are on the screen
 * before and after a keyboard or panel takes up room. Positions are calculated in the page from
 * the current layout and polled, because the view moves after the window or panel has changed.
 */
import { expect } from 'vitest'
import type { PresentationEditor } from '../../src/engine/slide/editor/presentation-editor'
import { PresentationUser } from './editor-user'
import { test } from './page-test'

type Call = readonly [name: string, ...args: unknown[]]

/**
 * The list hangs on the window of the page, since separate `ask` calls share no variables.
 */
interface NotingWindow {
  readonly calls: Call[]
}

/** Records all calls of these commands from now on. The commands still run. This function runs in the page. */
function noteCalls(editor: PresentationEditor): void {
  // The wrappers and the window hold the same array. It has to be emptied in place, because the
  // wrappers would keep writing to the old one if it were replaced.
  const calls: Call[] = []
  Object.assign(window, { calls })
  for (const name of [
    ...(['zyl_setSlideLayout', 'zyl_setSlideTransition', 'zyl_applyTransitionToAll', 'zyl_setTheme'] as const),
    ...(['zyl_setSlideBackground', 'zyl_applyBackgroundToAll', 'zyl_setSlideSize', 'zyl_setColorScheme'] as const),
    ...(['zyl_setHeaderFooter', 'zyl_addTable', 'zyl_addHyperlink', 'AddShapeOnCurrentPage'] as const),
  ]) {
    // Read before the property is replaced below. Otherwise the wrapper would call itself without
    // end.
    const command = editor[name] as (...args: unknown[]) => unknown
    const value = (...args: unknown[]): unknown => {
      calls.push([name, ...args])
      // Passes on the editor as `this`, along with the result, so callers notice no difference.
      return command.apply(editor, args)
    }
    // The wrapper belongs to this one editor object and also sees calls that the editor makes
    // through it. Run `noteCalls` once for each editor, as a property newly defined this way
    // cannot be redefined.
    Object.defineProperty(editor, name, { value })
  }
}

test('rows of the panels run their commands, and show the values of the slide', async ({ openPage }) => {
  const user = new PresentationUser(await openPage('about:blank'))
  await user.open('talk')
  await user.ask(noteCalls)
  // Returns the calls and empties the list in one step, so the next check starts from nothing.
  const takeCalls = () => user.ask(() => (window as unknown as NotingWindow).calls.splice(0))
  /** Makes the choices, and expects that the last one runs this command. */
  const expectCall = async (choices: readonly string[], ...call: Call) => {
    await user.choose(...choices)
    // An empty list means that the command has not run yet, and the poll tries again. Each attempt
    // takes the calls away, so the expected call must be alone in the attempt that finds it.
    await expect.poll(takeCalls).toEqual([call])
  }
  // Pages of the panel that are covered by another one stay in the document but are inert, so they
  // are left out.
  const shown = (row: string) =>
    user.frame.locator('.modal-in .panel-page:not([inert]) .row', { hasText: row }).locator('.row-value, output')

  await user.openPanel('edit')
  await expectCall(['Layout', 'Section Header'], 'zyl_setSlideLayout', 2)
  await user.choose('Back')
  await expect.poll(() => shown('Layout').innerText()).toBe('Section Header')
  await user.choose('Transitions')
  // Name, type and the option that the panel sets along with it. "Wipe" comes last on purpose of
  // the steps below, which change its effect and expect its name.
  const types = [
    ...([
      ['Fade', 1, 0],
      ['Push', 2, 2],
      ['Split', 4, 10],
      ['Uncover', 5, 2],
    ] as const),
    ...([
      ['Cover', 6, 2],
      ['Clock', 7, 14],
      ['Zoom', 8, 17],
      ['Morph', 9, 20],
      ['Wipe', 3, 2],
    ] as const),
  ]
  await user.choose('Type')
  for (const [name, type, option] of types)
    await expectCall([name], 'zyl_setSlideTransition', { type, option, duration: 500 })
  await user.choose('Back')
  // Only the changed property is sent. The type and duration set before must survive, which the
  // check of the three rows confirms.
  await expectCall(['Effect', 'Top right'], 'zyl_setSlideTransition', { option: 7 })
  await user.choose('Back')
  // One tap on the plus button adds half a second to the 500 set with the type.
  await expectCall(['More'], 'zyl_setSlideTransition', { duration: 1000 })
  await expectCall(['Start on a tap'], 'zyl_setSlideTransition', { advanceOnClick: false })
  await expectCall(['Start after a delay'], 'zyl_setSlideTransition', { advanceAfterTime: true })
  // With the delay switched on, the same name reaches the button of the delay, no longer the one
  // of the duration.
  await expectCall(['More'], 'zyl_setSlideTransition', { advanceTime: 500 })
  // The rows show the values of the slide after the calls above: the duration of 1000 appears as
  // "1 s".
  await expect
    .poll(() => Promise.all(['Type', 'Effect', 'Duration'].map(row => shown(row).innerText())))
    .toEqual(['Wipe', 'Top right', '1 s'])
  await expectCall(['Apply to all'], 'zyl_applyTransitionToAll')
  await user.choose('Back')
  await expectCall(['Style', 'Meadow'], 'zyl_setTheme', 1)
  // The command runs without an argument here, which stands for no fill.
  await expectCall(['No fill'], 'zyl_setSlideBackground')
  await expectCall(['Apply to all'], 'zyl_applyBackgroundToAll')
  await user.closePanel()

  await user.openPanel('settings')
  // The height is 190.5 for each format, and the width makes the ratio: 254 / 190.5 is 4:3, 304.8
  // / 190.5 is 1.6, and 338.67 / 190.5 is about 1.78.
  await expectCall(['Presentation', 'Standard (4:3)'], 'zyl_setSlideSize', 254, 190.5)
  await expectCall(['Computer screen (16:10)'], 'zyl_setSlideSize', 304.8, 190.5)
  await expectCall(['Widescreen (16:9)'], 'zyl_setSlideSize', 338.67, 190.5)
  await expectCall(['Harbour'], 'zyl_setColorScheme', 2)
  await user.closePanel()

  await user.openPanel('add', 'Other')
  await user.choose('Date and footer', 'Slide number')
  await expectCall(['Apply'], 'zyl_setHeaderFooter', { hasSlideNumber: true }, false)
  await user.panelIsClosed()
  await user.openPanel('add', 'Shape')
  await expectCall(['Text box'], 'AddShapeOnCurrentPage', 'textRect')
  await user.panelIsClosed()
  await user.openPanel('add', 'Other')
  await user.choose('Link', 'Link type', 'Slide in this presentation', 'Back', 'Next slide', 'Last slide')
  // A link to a slide is stored as an action, not as the address of a page. The name of the target
  // becomes its text.
  const address = 'ppaction://hlinkshowjump?jump=lastslide'
  await expectCall(['Insert'], 'zyl_addHyperlink', { address, text: 'Last slide' })
})

test('the menu of selected text stays beside it when a keyboard opens', async ({ openPage }) => {
  const user = new PresentationUser(await openPage('about:blank'))
  await user.open('talk')
  // The search selects the word, which gives the menu something to belong to.
  await user.ask(editor => {
    editor.zyl_findText({ text: 'winter' })
    editor.page!.focusedTouch!.showMenu()
  })
  const menu = user.frame.locator('.pop-menu.modal-in')
  // The rectangle of the selection is relative to its text. The transform leads to the slide,
  // `toScreen` to the view, and the position of the view to the window.
  const textTop = () =>
    user.ask(({ page }) => {
      const { view, selection } = page!.slide
      const { rect, transform } = selection[0]!
      return view.getBoundingClientRect().y + page!.slide.toScreen({ x: 0, y: transform!.mapY(rect.x, rect.y) }).y
    })
  // Gap between the lower edge of the menu and the text: with a menu at 200 that is 40 high and
  // text at 250, it is 10. A positive value means that the menu is above the text.
  const distance = async () => {
    const { y, height } = (await menu.boundingBox())!
    return Math.round((await textTop()) - y - height)
  }
  await menu.waitFor()
  const [top, atStart] = [await textTop(), await distance()]
  expect(atStart).toBeGreaterThan(0)
  // A lower window has the effect of an open keyboard. The width stays the same, so nothing else
  // changes the layout.
  await user.page.setViewportSize({ width: 390, height: 450 })
  // The text must really have moved. Without this check, an unchanged view would also pass the
  // comparison of the distances.
  await expect.poll(textTop).toBeLessThan(top - 50)
  await expect.poll(distance).toBe(atStart)
})

test('in landscape format, the slide or its selected text is visible beside a panel', async ({ openPage }) => {
  const user = new PresentationUser(await openPage('about:blank'))
  await user.open('talk')
  await user.page.setViewportSize({ width: 844, height: 390 })
  // Right edge of the slide in the window: position of the view, offset of the slide in it, and
  // width of the slide.
  const right = () =>
    user.ask(
      ({ page }) => page!.slide.view.getBoundingClientRect().x + page!.slide.pageBox.x + page!.slide.pageBox.width,
    )
  await expect.poll(right).toBeGreaterThan(600)
  const before = await right()
  await user.openPanel('edit')
  // The window is 844 wide, so this limit keeps 360 pixels free at the right. The slide reached
  // beyond 600 before.
  await expect.poll(right).toBeLessThan(484)
  await user.closePanel()
  await expect.poll(right).toBe(before)

  // If the slide has been enlarged, it keeps its size, and selected text is scrolled out from under the panel.
  await user.ask(editor => {
    editor.zyl_setZoom(1)
    editor.zyl_findText({ text: 'winter' })
  })
  // Upper right corner of the selected word. Both coordinates go into each mapping, because in
  // rotated text x also depends on y.
  const endOfText = () =>
    user.ask(({ page }) => {
      const { view, selection } = page!.slide
      const { rect, transform } = selection[0]!
      const [x, y] = [rect.x + rect.width, rect.y]
      return (
        view.getBoundingClientRect().x + page!.slide.toScreen({ x: transform!.mapX(x, y), y: transform!.mapY(x, y) }).x
      )
    })
  // The word must first be in the area that the panel will cover, or the scrolling would not be
  // tested.
  await expect.poll(endOfText).toBeGreaterThan(600)
  const end = await endOfText()
  await user.openPanel('edit')
  await expect.poll(endOfText).toBeLessThan(484)
  await user.closePanel()
  // Closing the panel must also take back the scrolling.
  await expect.poll(endOfText).toBe(end)
})
