/*
 * Checks how links are followed, read and changed, and when they must be left alone. The address
 * of a slide link ends with the index of the slide, counted from 0, but the link belongs to the
 * slide itself, so the address that is read changes when slides move. Commands of the editor work
 * on the selection, which is why the tests select drawings or add new ones before they call them.
 */
import { beforeEach, expect, test } from 'vitest'
import { installTestFonts } from '../../../../test/fonts'
import { openLink } from '../../common/base/links'
import { runWithoutHistory } from '../../common/base/history/run-without-history'
import { platform } from '../../common/base/platform'
import { resetEngine } from '../../common/base/reset-engine'
import { clearSelection, selectDrawing } from '../../common/drawing/control/selection/selection'
import { CHyperlinkSpec } from '../../common/drawing/format/hyperlink'
import { nonVisualFields } from '../../common/drawing/objects/drawing-props'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { createShape } from '../../common/drawing/objects/shape/shape-factory'
import { linkAt } from '../model/commands/slide-pointer'
import type { Slide } from '../model/slide'
import { addDrawing } from '../model/slide-page'
import { targetAt } from '../show/show-targets'
import type { SlideShowPlayer } from '../show/slide-show-player'
import './registrations'
import { editorWithSlides } from './slides.test-model'

// openLink is given no editor and works on what the engine has open, so no test may inherit the
// state of another.
beforeEach(() => {
  resetEngine()
  installTestFonts()
})

test('links lead to slides and never start programs or macros', async () => {
  const editor = await editorWithSlides(['A'], ['B'], ['C'])
  const opened: string[] = []
  platform.openAddress = address => void opened.push(address)
  const jump = 'ppaction://hlinkshowjump?jump='
  // The order matters, as each jump starts where the one before ended: from 0 to the last slide 2,
  // back to 1, to the first slide 0 and on to 1.
  const indexes = ['lastslide', 'previousslide', 'firstslide', 'nextslide'].map(name => {
    openLink(jump + name)
    return editor.presentation.currentIndex
  })
  expect(indexes).toEqual([2, 1, 0, 1])
  expect(openLink('ppaction://hlinksldjumpslide2')).toBe(true)
  // Index 7 is beyond the three slides, and no show is running that could be ended.
  const refused = ['ppaction://program', 'ppaction://macro?name=x', 'ppaction://hlinksldjumpslide7', `${jump}endshow`]
  expect(refused.map(openLink)).toEqual([false, false, false, false])
  // The index is still 2 from the last accepted link, and no address was handed to the platform.
  expect([editor.presentation.currentIndex, opened]).toEqual([2, []])
})

test('the link of a selected shape can be read and removed', async () => {
  const editor = await editorWithSlides(['A', 'text'])
  selectDrawing(editor.drawings!, editor.presentation.slides[0]!.drawings[1]!, 0)
  expect(editor.zyl_getLink()).toBeUndefined()
  editor.zyl_addHyperlink({ address: 'ppaction://hlinksldjumpslide0', tooltip: 'Back' })
  // The hint is passed as tooltip but returned as tip.
  expect(editor.zyl_getLink()).toEqual({ address: 'ppaction://hlinksldjumpslide0', tip: 'Back' })
  editor.zyl_removeHyperlink()
  expect(editor.zyl_getLink()).toBeUndefined()
})

test('several selected drawings have no common link, so that none of theirs can be changed by mistake', async () => {
  const editor = await editorWithSlides(['A'])
  // A new shape is selected after it has been added, so the link goes to that shape alone.
  const shapes = [1, 2].map(() => {
    editor.AddShapeOnCurrentPage('rect')
    editor.zyl_addHyperlink({ address: 'https://a.example' })
    return editor.presentation.currentPage!.drawings.at(-1)!
  })
  // Reads the links from the shapes themselves, because the editor reports none for several
  // selected drawings.
  const links = () => shapes.map(({ props }) => props.nonVisual.cNvPr.hlinkClick?.id)
  // The shape added last is still selected and would otherwise be part of the selection already.
  clearSelection(editor.drawings!)
  for (const shape of shapes) selectDrawing(editor.drawings!, shape, 0)
  expect(editor.zyl_getLink()).toBeUndefined()
  editor.zyl_changeHyperlink({ address: 'https://c.example' })
  editor.zyl_removeHyperlink()
  expect(links()).toEqual(['https://a.example', 'https://a.example'])
})

test('the link of a group is followed in shows and while reading, and leads to the same slide after that has moved', async () => {
  const editor = await editorWithSlides(['A', 'text'], ['B'], ['C'])
  const { presentation } = editor
  const slide = presentation.slides[0]!
  // Covers x from 40 to 100, as do the two members with the gap between them, so the point at 45,
  // 50 lies on this shape and on the first member.
  const behind = createShape('rect', { x: 40, y: 40, width: 60, height: 60 })
  const members = [40, 80].map(x => createShape('rect', { x, y: 40, width: 20, height: 60 }))
  runWithoutHistory(() => [behind, ...members].forEach(drawing => addDrawing(slide, drawing)))
  const link = (drawing: GraphicObjectBase, address: string): void => {
    // The properties are copied before the link is added, so the drawing keeps its name and the
    // like and gets a new value instead of a changed old one.
    const hlinkClick = new CHyperlinkSpec({ id: address, action: address })
    nonVisualFields.cNvPr.set(drawing, Object.assign(drawing.props.nonVisual.cNvPr.copy(), { hlinkClick }))
  }
  link(behind, 'https://example.com/behind')
  for (const member of members) selectDrawing(editor.drawings!, member, 0)
  editor.zyl_groupDrawings()
  const onMember = { x: 45, y: 50 }
  // The group has no link yet and covers the linked shape, whose link must not show through.
  expect(linkAt(presentation, onMember)).toBeUndefined()
  link(slide.drawings.at(-1)!, 'ppaction://hlinksldjumpslide2')
  editor.zyl_goToSlide(2)
  // Slide C moves from index 2 to 1, so the link of the group now has to read slide1 although
  // nobody edited it.
  editor.zyl_moveSlides('up')
  editor.zyl_goToSlide(0)
  expect(linkAt(presentation, onMember)).toBe('ppaction://hlinksldjumpslide1')
  const shown: unknown[] = []
  // Has just the parts of a player that following this link needs, hence the cast below.
  const player = {
    presentation,
    slides: presentation.slides,
    current: { slide },
    showRequested: (to: Slide) => shown.push(to.index),
  }
  // Without a target nothing is called, and the empty list fails the next check.
  targetAt(player as unknown as SlideShowPlayer, onMember)?.()
  expect(shown).toEqual([1])
})
