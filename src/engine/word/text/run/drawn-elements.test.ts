/*
 * Checks what drawing one character sends to the renderer, and how a list marker item combines the
 * sizes of its markers. The drawing test passes a renderer of plain functions that log each call
 * as text, so the values and their order are compared together. The marker test takes its expected
 * sizes from `measureListMarker`, so it doesn't depend on the font's own numbers.
 */
import { beforeAll, expect, test } from 'vitest'
import { installTestFonts } from '../../../../../test/fonts'
import { FontTextMeasurer } from '../../../common/libfont/text-measurer'
import { CListDefinition, CListDefinitionProps } from '../numbering/list-definition'
import { CListInstance, CListInstanceProps } from '../numbering/list-instance'
import { CListLevel } from '../numbering/list-level'
import { measureListMarker } from '../numbering/list-marker-drawing'
import { CNumberingTable } from '../numbering/numbering-table'
import { allFonts } from '../props/run-fonts'
import { CRunProps } from '../props/run-props'
import { drawTextChar } from './draw-text-char'
import { CListMarkerItem } from './list-marker-item'
import { shareLetter, type CTextChar } from './text-char'

// Both tests shape or measure text in Arimo, so the fonts have to be there first.
beforeAll(() => installTestFonts())

test('draws a character at its baseline; in a comb, it is offset and clipped to its cell', () => {
  const measurer = new FontTextMeasurer()
  measurer.setFont({ name: 'Arimo', size: 10, bold: false, italic: false })
  const letter = shareLetter(0x61, measurer.shape([0x61]).clusters[0]?.grapheme).measureFontSize(10, new CRunProps())
  const calls: string[] = []
  const draw = (element: CTextChar) =>
    drawTextChar(
      element,
      {
        setFontByName: (_, size) => calls.push(`${size} pt`),
        fillGlyph: (_, x, y, codePoints = []) => calls.push(`${String.fromCodePoint(...codePoints)} ${x},${y}`),
        saveState: () => calls.push('save'),
        restoreState: () => calls.push('restore'),
        addClipRect: (...rect) => calls.push(`clip ${rect.join()}`),
      },
      5,
      20,
      { top: 15, bottom: 22 },
    )
  draw(letter)
  draw(letter.withCombCell({ offset: 2, gapAfter: 2, cellWidth: 6, emptyCells: [0, 0, 0, 0, 0, 0] }, 6))
  // Without a comb, the letter lands at 5,20 and no state is saved. In the comb, the clip is 6
  // wide and 22 - 15 = 7 high, while the glyph moves to 5 + 2 = 7. Restoring last keeps the clip
  // away from later drawing.
  expect(calls).toEqual(['10 pt', 'a 5,20', 'save', 'clip 5,15,6,7', '10 pt', 'a 7,20', 'restore'])
})

test('a list marker is as wide as the current marker and the one before a tracked change together', () => {
  const definition = new CListDefinition(
    new CListDefinitionProps({ Levels: [new CListLevel({ LvlText: ['a'] }), new CListLevel({ LvlText: ['abc'] })] }),
  )
  const list = new CListInstance(new CListInstanceProps({ Definition: definition.id }))
  const table = new CNumberingTable()
  table.add(definition)
  table.add(list)
  const props = new CRunProps({ RFonts: allFonts('Arimo'), FontSize: 10 })
  const [short, long] = [0, 1].map(level => ({ list, level, numbers: [], props }))
  const item = new CListMarkerItem()
  item.measure(short, long)
  expect(item.width).toBeCloseTo(measureListMarker(short!).width + measureListMarker(long!).width, 3)
  expect(item.ascent).toBe(measureListMarker(long!).ascent)
  // Measuring the same item again without arguments for either marker has to clear the earlier
  // sizes.
  item.measure(undefined)
  expect([item.width, item.ascent]).toEqual([0, 0])
})
