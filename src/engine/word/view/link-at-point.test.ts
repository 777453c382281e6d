/*
 * Tests which hyperlink `linkAt` finds at a point: in a box that covers other links, inside large
 * letters, and in a footer shown by pages of different width. The documents are built with editor
 * commands, and coordinates are read only after `finishLayout`, because they depend on the
 * finished layout. A lookup moves the cursor, so places that are read from the cursor are
 * collected before the first lookup.
 */
import { beforeEach, expect, test } from 'vitest'
import { installTestFonts } from '../../../../test/fonts'
import { resetEngine } from '../../common/base/reset-engine'
import { selectAll } from '../../common/drawing/control/selection/selection'
import { moveCursorToEnd, moveCursorToStart, refreshCursorPosition } from '../blocks/container-cursor'
import { moveCursorToElement } from '../document/commands/cursor-commands'
import { enterHeaderFooter, leaveToBody } from '../document/commands/header-footer-commands'
import { currentText } from '../document/position-types'
import { allDrawings } from '../drawings/drawing-holders'
import { drawingsOf } from '../drawings/drawings-manager'
import '../editor/registrations'
import { WordEditor } from '../editor/word-editor'
import { finishLayout } from '../layout/layout-slices'
import { PageOrientation } from '../sections/section-settings'
import { Jc } from '../text/props/paragraph-props'
import { linkAt } from './link-at-point'

// The tests use fixed offsets on the page, and these fit only if the letters have the same widths
// in every run.
beforeEach(() => {
  resetEngine()
  installTestFonts('gg')
})

test.each([false, true])(
  'links in a box can be found, and the box hides the links behind it; in a group: %s',
  isInGroup => {
    const editor = new WordEditor()
    const { document } = editor
    const link = (name: string) =>
      editor.zyl_addHyperlink({ address: `https://${name}.example/`, text: 'x'.repeat(60) })
    // Fills enough lines with links that there is one above the box as well as behind it.
    for (let line = 0; line < 40; line++) {
      link('behind')
      editor.zyl_enterText('\n')
    }
    // The box with the link comes first. The cursor goes back to the body for each box, because
    // the text typed after adding a box belongs inside it.
    for (const text of isInGroup ? ['in the box', 'other'] : ['in the box']) {
      moveCursorToElement(document, 1)
      editor.AddShapeOnCurrentPage('textRect')
      if (text === 'in the box') link('inside')
      editor.zyl_enterText(` ${text}`)
    }
    if (isInGroup) {
      // Text in a box is still being edited here. The boxes themselves must be selected before
      // they can be grouped.
      document.drawings?.leave()
      selectAll(drawingsOf(document)!)
      editor.zyl_groupDrawings()
      expect(allDrawings(document)).toHaveLength(1)
    }
    finishLayout(document)
    // In the group case this is the corner of the whole group, as the group is then the only
    // drawing.
    const { x, y, page } = allDrawings(document)[0]!
    // Offsets count from the upper left corner of the drawing, so a `dy` of -8 is above its top
    // edge, where only the body text can be hit.
    const at = (dx: number, dy: number) => linkAt(document, { x: x + dx, y: y + dy, page })?.address
    const [inside, behind] = ['https://inside.example/', 'https://behind.example/']
    // The last point is beside the text, but in the white area of the box.
    expect([at(20, 3), at(20, -8), at(104, 3)]).toEqual([inside, behind, inside])
  },
)

test('a link in large letters is found far from the gap between two letters', () => {
  const editor = new WordEditor()
  const { document } = editor
  editor.zyl_addHyperlink({ address: 'https://a.example/', text: 'WW' })
  editor.zyl_selectAll()
  editor.zyl_setTextProperty('fontSize', 60)
  finishLayout(document)
  const [left, right] = [moveCursorToStart, moveCursorToEnd].map(move => {
    move(document)
    return refreshCursorPosition(document)!
  })
  const y = left!.y + left!.height / 2
  // The cursor can stand at about 0, 0.5 and 1 of the width. Shares of 0.3 and 0.7 are thus 0.2 of
  // the width from the nearest gap, which is a long way at this font size. A small fixed limit
  // would miss the link.
  const at = (share: number) => linkAt(document, { x: left!.x + (right!.x - left!.x) * share, y, page: 0 })?.address
  expect([at(0.3), at(0.7)]).toEqual(['https://a.example/', 'https://a.example/'])
})

test('a link in a footer is found where a page of another width shows it', () => {
  const editor = new WordEditor()
  const { document } = editor
  editor.zyl_addSectionBreak('nextPage')
  // The cursor is behind the break, so only the second section becomes landscape and its page is
  // the wider one.
  editor.zyl_setPageSetup({ orientation: PageOrientation.Landscape })
  finishLayout(document)
  enterHeaderFooter(document, 0, 'footer')
  editor.zyl_addHyperlink({ address: 'https://a.example/', text: 'a link' })
  // Right alignment makes the place of the link depend on the page width. With left alignment,
  // both pages could show it at the same x, and the test would prove nothing.
  editor.zyl_toggleAlignment(Jc.Right)
  const places = [0, 1].map(page => {
    enterHeaderFooter(document, page, 'footer')
    const { x, y } = refreshCursorPosition(currentText(document))!
    return { x: x + 2, y: y + 2, page }
  })
  leaveToBody(document)
  const [narrow, wide] = places
  expect(wide!.x).toBeGreaterThan(narrow!.x + 50)
  // The narrow page is asked again after the wide one, to show that a lookup also switches the
  // footer back to the layout of the earlier page.
  expect([narrow, wide, narrow].map(place => linkAt(document, place!)?.address)).toEqual(
    Array(3).fill('https://a.example/'),
  )
})
