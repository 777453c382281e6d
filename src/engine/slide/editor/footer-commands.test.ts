/*
 * Runs the header and footer commands on small presentations and reads the results back from the
 * texts of the slides. Tests change settings for the current slide or for all slides, then compare
 * the slides or add a new one to see what it takes over. Helpers that add a slide also undo it, so
 * the next check starts from the same slides. Changes to layouts and masters are made without
 * history, so that undo steps within a test don't touch them.
 */
import { beforeEach, expect, test } from 'vitest'
import { installTestFonts } from '../../../../test/fonts'
import { PlaceholderType } from '../../common/base/constants/drawing-codes'
import { runWithoutHistory } from '../../common/base/history/run-without-history'
import { resetEngine } from '../../common/base/reset-engine'
import { createTextRun } from '../../word/text/fields/field-result'
import { insertContentItem } from '../../word/text/paragraph/paragraph-content'
import { CHeaderFooter, pageFields } from '../model/page-props'
import { placeholderOf } from '../model/placeholders'
import { detachDrawing } from '../model/slide-page'
import './registrations'
import { editorWithSlides, textsOf, write } from './slides.test-model'

beforeEach(() => {
  resetEngine()
  installTestFonts()
})

test('headers and footers are added from the layout and can be removed', async () => {
  const editor = await editorWithSlides(['One', 'text'], ['Two', 'text'])
  const { presentation } = editor
  const settings = { hasSlideNumber: true, footer: 'below', header: undefined, dateTime: { text: 'today' } }
  editor.zyl_setHeaderFooter(settings, true)
  expect(editor.zyl_getHeaderFooter()).toEqual(settings)
  presentation.slides[1]!.layOut()
  expect(presentation.slides.map(slide => textsOf(slide).slice(2))).toEqual([
    ['1', 'below', 'today'],
    ['2', 'below', 'today'],
  ])
  // With `toAll` false, only the current slide changes, here the first. It loses its number and
  // gets the new footer, while the second slide keeps all three texts.
  editor.zyl_setHeaderFooter({ ...settings, footer: 'changed', hasSlideNumber: false }, false)
  expect(textsOf(presentation.slides[0]!).slice(2)).toEqual(['changed', 'today'])
  expect(textsOf(presentation.slides[1]!).slice(2)).toEqual(['2', 'below', 'today'])
})

test('all slides get what was changed on the current one, or everything if nothing was changed', async () => {
  const editor = await editorWithSlides(['One'], ['Two'])
  const footers = () =>
    editor.presentation.slides.map(slide => {
      slide.layOut()
      return textsOf(slide).slice(2)
    })
  editor.zyl_setHeaderFooter({ hasSlideNumber: false, footer: 'first' }, false)
  editor.zyl_goToSlide(1)
  editor.zyl_setHeaderFooter({ hasSlideNumber: false, footer: 'second' }, false)
  // The current slide already has the footer "second", so the number is the only difference and
  // the only thing passed on. The first slide keeps "first".
  editor.zyl_setHeaderFooter({ hasSlideNumber: true, footer: 'second' }, true)
  expect(footers()).toEqual([
    ['first', '1'],
    ['second', '2'],
  ])
  // These settings equal those of the current slide. Without a difference to pass on, all of them
  // are applied, and "second" replaces "first" on the first slide.
  editor.zyl_setHeaderFooter(editor.zyl_getHeaderFooter()!, true)
  expect(footers()).toEqual([
    ['second', '1'],
    ['second', '2'],
  ])
})

test('new slides are numbered if all slides were, also in another design', async () => {
  const editor = await editorWithSlides(['One'], ['Two'])
  // Reads the settings of the added slide while it is the current one, then undoes it. The footer
  // must stay undefined in each call, because numbering alone must not bring one.
  const isNewNumbered = (): boolean => {
    editor.AddSlide(4)
    const { hasSlideNumber, footer } = editor.zyl_getHeaderFooter()!
    editor.zyl_undo()
    expect(footer).toBeUndefined()
    return hasSlideNumber
  }
  const setNumber = (hasSlideNumber: boolean, toAll: boolean): void =>
    editor.zyl_setHeaderFooter({ hasSlideNumber }, toAll)
  // Slides of a layout without a number get that of the master.
  const [master] = editor.presentation.slideMasters
  // The index is the one that `isNewNumbered` passes to `AddSlide`.
  const layout = master!.layouts[4]!
  const number = layout.drawings.find(drawing => placeholderOf(drawing)?.type === PlaceholderType.sldNum)
  runWithoutHistory(() => detachDrawing(layout, number!))
  setNumber(true, false)
  expect(isNewNumbered()).toBe(false)
  setNumber(true, true)
  expect(isNewNumbered()).toBe(true)
  // Placeholders of a layout need distinct indexes, so a duplicate would make the set smaller than
  // the list.
  const indexes = layout.drawings.map(drawing => placeholderOf(drawing)!.idx)
  expect(new Set(indexes).size).toBe(indexes.length)
  // The new design doesn't take over a footer without text.
  runWithoutHistory(() => pageFields.hf.set(master!, new CHeaderFooter({ dt: false })))
  editor.zyl_setTheme(4)
  expect(isNewNumbered()).toBe(true)
  setNumber(false, true)
  expect(isNewNumbered()).toBe(false)
  // `isNewNumbered` has undone its own slide, so this step takes back the removal of the numbers.
  editor.zyl_undo()
  expect(isNewNumbered()).toBe(true)
})

test('turning on the slide number leaves a footer with two lines and the text beside a date unchanged', async () => {
  const editor = await editorWithSlides(['One'])
  const [slide] = editor.presentation.slides
  editor.zyl_setHeaderFooter({ hasSlideNumber: false, footer: '', dateTime: { type: 'datetime1' } }, false)
  const [, footer, date] = slide!.drawings
  write(footer, 'first\rsecond')
  write(date, ', Berlin')
  const before = textsOf(slide!).slice(1)
  // The date depends on the day of the test, so everything up to the last comma is cut off.
  expect([before[0], before[1]!.replace(/.*,/, '')]).toEqual(['first¶second', ' Berlin'])
  editor.zyl_setHeaderFooter({ ...editor.zyl_getHeaderFooter()!, hasSlideNumber: true }, true)
  expect(textsOf(slide!).slice(1)).toEqual([...before, '1'])
})

test('new slides get the date, the footer and the number that all slides got, also in another design', async () => {
  const editor = await editorWithSlides(['One'], ['Two'])
  // Empty placeholders are dropped and the rest is sorted, so the order of drawings doesn't
  // matter. The number is 2 because the new slide follows the first one, which is current.
  const newTexts = (): readonly string[] => {
    editor.AddSlide(1)
    const slide = editor.presentation.currentSlide!
    slide.layOut()
    const texts = textsOf(slide).filter(Boolean)
    editor.zyl_undo()
    return texts.toSorted()
  }
  const all = { hasSlideNumber: true, footer: 'Boats', dateTime: { text: 'May' } }
  editor.zyl_setHeaderFooter(all, false)
  expect(newTexts()).toEqual([])
  // The current slide has these settings already, so all of them go to all slides.
  editor.zyl_setHeaderFooter(all, true)
  expect(newTexts()).toEqual(['2', 'Boats', 'May'])
  editor.zyl_setTheme(4)
  expect(newTexts()).toEqual(['2', 'Boats', 'May'])
  editor.zyl_setHeaderFooter({ ...all, footer: undefined }, true)
  expect(newTexts()).toEqual(['2', 'May'])
  editor.zyl_undo()
  expect(newTexts()).toEqual(['2', 'Boats', 'May'])
})

test('a slide number keeps the text that its layout has around it', async () => {
  const editor = await editorWithSlides(['One'])
  const [slide] = editor.presentation.slides
  const number = slide!.layout!.drawings.find(drawing => placeholderOf(drawing)?.type === PlaceholderType.sldNum)
  // The text goes before the number in the layout's own paragraph, from where the slide must take
  // it over.
  runWithoutHistory(() => insertContentItem(number!.getParagraphs!()![0]!, 0, createTextRun('Page ')))
  editor.zyl_setHeaderFooter({ hasSlideNumber: true }, false)
  slide!.layOut()
  expect(textsOf(slide!).at(-1)).toBe('Page 1')
})
