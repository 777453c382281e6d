/*
 * Edits a presentation through taps, typing and panels, and checks the result in the editor's
 * model, in saved files and in network responses. The first test is one long session in which each
 * step builds on the slides and texts left by those before it, so a changed step shifts the
 * indexes and titles further down. The others look at taps and undo on a title slide, and at
 * pictures stored outside the file.
 */
import { cpSync } from 'node:fs'
import { join } from 'node:path'
import { expect, inject } from 'vitest'
import { createAlbum } from '../../src/editor91/debug/sample-files/talk'
import { writePptyFile } from '../../src/engine/common/binary/slide/ppty-file'
import { PresentationUser } from './editor-user'
import { awaitedLater, test } from './page-test'

test('a presentation can be changed in many ways and saved, and undo restores the original file', async ({
  openPage,
}) => {
  const user = new PresentationUser(await openPage('about:blank'))
  const { page, frame } = user
  await user.open('talk')
  // Taken before the first change, for the comparison after everything has been undone.
  const atStart = await user.bytes()
  const countSlides = () => user.ask(editor => editor.presentation.slides.length)
  const count = await countSlides()

  await user.tapText(0)
  await page.keyboard.press('End')
  await page.keyboard.type(' and spring')
  await expect.poll(async () => (await user.titles())[0]).toBe('The garden in winter and spring')

  // The new slide comes after the current one, at index 1. The panel closes by itself, and the
  // test waits for that so that the next tap does not hit it.
  await user.openPanel('add')
  await user.choose('Two Content')
  await user.panelIsClosed()
  // A tap next to the prompt for a title also opens the keyboard at once.
  await user.tapText(0, [0.95, 0.1])
  await page.keyboard.type('Garden tools')
  // There are buttons in the middle of a placeholder.
  await user.tapText(1, [0.2, 0.05])
  await page.keyboard.type('Spade')
  await page.keyboard.press('Enter')
  await page.keyboard.type('Garden fork')
  await user.openPanel('edit')
  await user.choose('Numbers')
  await user.choose('1.')
  await user.closePanel()

  // The empty placeholder has buttons even while it can be typed into, and the photo replaces it.
  const chooser = awaitedLater(page.waitForEvent('filechooser'))
  // The wait for the file chooser has begun before the taps, because an event that comes before
  // its wait would be missed.
  await user.tapText(2, [0.9, 0.1])
  // Without a second argument, this is the middle of the placeholder. The buttons are arranged
  // around it.
  const [middle, row] = await user.placeOf(2)
  // The button for pictures is below the one for charts.
  await page.touchscreen.tap(middle + 26, row + 26)
  await (await chooser).setFiles('src/editor91/debug/sample-files/sheet.png')
  const kinds = () => user.ask(editor => editor.presentation.currentPage!.drawings.map(({ kind }) => kind))
  await expect.poll(kinds).toContain('picture')
  // Title, list and picture make three. A fourth drawing would mean that the placeholder was still
  // there beside the picture.
  expect(await kinds()).toHaveLength(3)

  await user.openPanel('add', 'Slide')
  await user.choose('Title and Content')
  await user.panelIsClosed()
  await user.openPanel('add', 'Other')
  await user.choose('Table')
  const tableStyles = frame.locator('.table-styles button')
  await tableStyles.first().waitFor()
  // The theme is reported a little after the presentation has opened.
  await user.ask(editor => editor.raise('zyl_onUpdateThemeIndex', editor.presentation.currentIndex))
  // The event can make the panel build its list of styles again, so the test waits until there are
  // buttons.
  await expect.poll(() => tableStyles.count()).toBeGreaterThan(0)
  await user.choose('Insert table')
  await user.panelIsClosed()
  // The table has replaced the empty placeholder for content, and the title remains.
  await expect.poll(kinds).toEqual(['shape', 'tableFrame'])

  await user.tapText(0)
  // The space at the end matters: the text of the link is inserted at the cursor, which gives
  // "Back to First slide".
  await page.keyboard.type('Back to ')
  await user.openPanel('add', 'Other')
  await user.choose('Link')
  await user.choose('Link type')
  await user.choose('Slide in this presentation')
  await user.choose('Back')
  // "Next slide" is the target that the panel shows at first. Tapping it opens the list with the
  // other targets.
  await user.choose('Next slide')
  await user.choose('First slide')
  await user.choose('Insert')
  await user.panelIsClosed()
  await expect.poll(async () => (await user.titles())[2]).toBe('Back to First slide')

  // Holds a finger at the end of the title.
  await user.hold(await user.placeOf(0, [0.3, 0.6]))
  await user.choose('More')
  await user.choose('Open link')
  // Opening the link leads from the third slide to the first, so the following changes start
  // there.
  await expect.poll(() => user.ask(editor => editor.presentation.currentIndex)).toBe(0)
  await user.openPanel('edit')
  await user.choose('Style')
  await user.choose('Meadow')
  await frame.locator('.modal-in .color-cell').nth(14).tap()
  await user.choose('Apply to all')
  // Counts different backgrounds. The fills are compared as JSON, because a set would treat equal
  // objects as different. One entry means that all slides look alike.
  const backgrounds = () =>
    user.ask(({ presentation: { slides } }) => new Set(slides.map(page => JSON.stringify(page.backgroundFill))).size)
  await expect.poll(backgrounds).toBe(1)
  await user.choose('Back')
  await user.choose('Transitions')
  await user.choose('Type')
  await user.choose('Push')
  await user.choose('Back')
  await user.choose('Apply to all')
  await user.closePanel()
  const transitions = () => user.ask(editor => editor.presentation.slides.map(({ transition }) => transition.type))
  // Type 2 is "Push", and a set with this single value means that each slide has it.
  expect(new Set(await transitions())).toEqual(new Set([2]))

  await user.openPanel('add', 'Other')
  await user.choose('Date and footer')
  await user.choose('Slide number', 'Footer')
  await frame.getByRole('textbox', { name: 'Text' }).fill('Our garden')
  await user.choose('Apply to all')
  await user.panelIsClosed()

  await user.openPanel('settings')
  await user.choose('Find and replace')
  // The replacement is typed in the settings, but the searched word goes into the search bar,
  // which can be used after the panel has closed.
  await frame.getByRole('textbox', { name: 'Replace' }).fill('park')
  await frame.getByLabel('Search settings').tap()
  await user.choose('Find and replace all')
  await user.closePanel()
  await frame.getByRole('textbox', { name: 'Search' }).fill('garden')
  await frame.getByText('Replace all').tap()
  await frame.getByLabel('Close search').tap()
  // The search ignores case, so "Garden tools" is changed too. The replacement is inserted as it
  // was typed, with a small letter.
  await expect
    .poll(async () => (await user.titles()).slice(0, 2))
    .toEqual(['The park in winter and spring', 'park tools'])

  // If nothing is selected, the panel is about the slide.
  for (const slide of [2, 1]) await user.ask((editor, index) => editor.zyl_goToSlide(index), slide)
  const layout = frame.locator('.modal-in .row', { hasText: 'Layout' }).locator('.row-value')
  await user.openPanel('edit')
  // The panel stays open while the slide changes, so its row must follow the current slide. The
  // loop ends on the slide at index 1.
  for (const [index, name] of ['Title Slide', 'Two Content'].entries()) {
    await user.ask((editor, slide) => editor.zyl_goToSlide(slide), index)
    await expect.poll(() => layout.innerText()).toBe(name)
  }
  await user.choose('Duplicate slide')
  // Two slides were added before, and the copy is the third. Deleting one of the two equal slides
  // leaves the order of the titles unchanged.
  await expect.poll(countSlides).toBe(count + 3)
  await user.choose('Delete slide')
  await user.panelIsClosed()
  await expect.poll(countSlides).toBe(count + 2)

  // Reduces each slide to names, numbers and kinds. Such plain values can be passed from the page
  // to the test and compared after reopening.
  const describe = () =>
    user.ask(editor =>
      editor.presentation.slides.map(({ layout, transition, drawings, master }) => [
        layout?.props.name,
        master?.theme?.props.name,
        transition.type,
        transition.option,
        ...drawings.map(({ kind }) => kind),
      ]),
    )
  const changed = await describe()
  // The file must be saved before the undo below, or it would not contain the changes.
  const saved = await user.saveToQuit()
  await user.pressAll('undo')
  // Comparing first and expecting true keeps a failure from printing two whole files.
  expect((await user.bytes()) === atStart).toBe(true)
  await user.open(saved)
  expect(await describe()).toEqual(changed)
  expect((await user.titles()).slice(0, 3)).toEqual([
    'The park in winter and spring',
    'park tools',
    'Back to First slide',
  ])
})

test('taps reach each text of a title slide, and looking at an empty shape keeps what can be redone', async ({
  openPage,
}) => {
  const user = new PresentationUser(await openPage('about:blank'))
  const { page, frame } = user
  await user.open('talk')
  await user.openPanel('add')
  await user.choose('Title Slide')
  await user.panelIsClosed()
  await user.tapText(0)
  await page.keyboard.type('Thank you')
  // The finger also covers a handle of the title.
  await user.tapText(1, [0.5, 0.25])
  await page.keyboard.type('One. Two sentences here. Three sentences here.')
  const typed = () => user.ask(({ input }) => input.textAroundCaret(100).before)
  const undo = frame.locator('#btn-undo')
  // One undo takes back the last sentence, not a single letter and not the whole text.
  await undo.tap()
  await expect.poll(typed).toBe('One. Two sentences here.')

  // Works out where the cursor is on the screen. The 5 pixels move the point from the upper end of
  // the cursor into its line.
  const [x, y] = await user.ask(({ page: view }) => {
    const { slide } = view!
    const { left, top } = slide.view.getBoundingClientRect()
    const place = slide.toScreen(slide.caretOnPage!)
    return [left + place.x, top + place.y + 5] as const
  })
  // A tap on the cursor itself opens the menu with "Paste".
  await page.touchscreen.tap(x, y)
  await frame.getByRole('button', { name: 'Paste', exact: true }).waitFor()
  await page.keyboard.press('Escape')

  // The slide already has two placeholders, so the rectangle becomes drawing 2 and the ellipse
  // drawing 3.
  for (const shape of ['rect', 'ellipse'])
    await user.ask((editor, preset) => editor.AddShapeOnCurrentPage(preset), shape)
  // Takes back the ellipse, so there is something to redo. Any new change would discard it, even
  // one made just by entering the empty rectangle.
  await undo.tap()
  await user.tapDrawing(2)
  await user.tapText(2)
  expect(await frame.locator('#btn-redo').isEnabled()).toBe(true)
})

test('pictures that are stored beside a presentation are shown, also after it was saved', async ({ openPage }) => {
  const user = new PresentationUser(await openPage('about:blank'))
  // Puts the picture where the site of the tests serves it. The presentation refers to it by
  // address and does not contain it.
  cpSync('src/editor91/debug/sample-files/sheet.png', join(inject('siteDirectory'), 'media/bed.png'))
  const open = async (file: Buffer): Promise<void> => {
    const address = new URL('media/bed.png', inject('siteAddress')).href
    // The wait starts before the file is opened, since the picture may be requested while `open`
    // is still running.
    const picture = awaitedLater(user.page.waitForResponse(address))
    await user.open(file)
    // Accepts 304 as well, which a server may send for a picture that the browser already has.
    expect((await picture).status()).toBeLessThan(400)
  }
  await open(Buffer.from(writePptyFile(createAlbum('media/bed.png'))))
  // The saved file must still lead to the picture, so the same request is expected again.
  await open(await user.saveToQuit())
})
