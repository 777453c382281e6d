import { beforeEach, expect, test } from 'vitest'
import { installTestFonts } from '../../../../test/fonts'
import { PlaceholderType } from '../../common/base/constants/drawing-codes'
import { runWithoutHistory } from '../../common/base/history/run-without-history'
import { resetEngine } from '../../common/base/reset-engine'
import { createTextRun } from '../../word/text/fields/field-result'
import { insertContentItem } from '../../word/text/paragraph/paragraph-content'
import { placeholderOf } from '../model/placeholders'
import './registrations'
import { editorWithSlides, textsOf } from './slides.test-model'

beforeEach(() => {
  resetEngine()
  installTestFonts()
})

test('new slides get the date, the footer and the number that all slides got, also in another design', async () => {
  const editor = await editorWithSlides(['One'], ['Two'])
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
  runWithoutHistory(() => insertContentItem(number!.getParagraphs!()![0]!, 0, createTextRun('Page ')))
  editor.zyl_setHeaderFooter({ hasSlideNumber: true }, false)
  slide!.layOut()
  expect(textsOf(slide!).at(-1)).toBe('Page 1')
})
