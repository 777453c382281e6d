import { beforeEach, expect, test } from 'vitest'
import { installTestFonts } from '../../../../test/fonts'
import { openLink } from '../../common/base/links'
import { platform } from '../../common/base/platform'
import { resetEngine } from '../../common/base/reset-engine'
import { selectDrawing } from '../../common/drawing/control/selection/selection'
import './registrations'
import { editorWithSlides } from './slides.test-model'

beforeEach(() => {
  resetEngine()
  installTestFonts()
})

test('links lead to slides and never start programs or macros', async () => {
  const editor = await editorWithSlides(['A'], ['B'], ['C'])
  const opened: string[] = []
  platform.openAddress = address => void opened.push(address)
  const jump = 'ppaction://hlinkshowjump?jump='
  const places = ['lastslide', 'previousslide', 'firstslide', 'nextslide'].map(name => {
    openLink(jump + name)
    return editor.presentation.currentIndex
  })
  expect(places).toEqual([2, 1, 0, 1])
  expect(openLink('ppaction://hlinksldjumpslide2')).toBe(true)
  const refused = ['ppaction://program', 'ppaction://macro?name=x', 'ppaction://hlinksldjumpslide7', `${jump}endshow`]
  expect(refused.map(openLink)).toEqual([false, false, false, false])
  expect([editor.presentation.currentIndex, opened]).toEqual([2, []])
})

test('the link of a selected shape can be read and removed', async () => {
  const editor = await editorWithSlides(['A', 'text'])
  selectDrawing(editor.drawings!, editor.presentation.slides[0]!.drawings[1]!, 0)
  expect(editor.zyl_getLink()).toBeUndefined()
  editor.zyl_addHyperlink({ address: 'ppaction://hlinksldjumpslide0', tooltip: 'Back' })
  expect(editor.zyl_getLink()).toEqual({ address: 'ppaction://hlinksldjumpslide0', tip: 'Back' })
  editor.zyl_removeHyperlink()
  expect(editor.zyl_getLink()).toBeUndefined()
})
