/*
 * Checks which letters come out white when text of automatic colour lies on light and dark fills.
 * One page holds P in the body, L, D and C in table cells, and S in a shape. The test changes the
 * fills between checks, and whiteText lays out and draws the page again each time and returns the
 * white letters in drawing order.
 */
import { beforeEach, expect, test } from 'vitest'
import { installTestFonts } from '../../../../test/fonts'
import { ThemeColorSlot } from '../../common/base/constants/drawing-codes'
import { resetEngine } from '../../common/base/reset-engine'
import { schemeColor } from '../../common/drawing/format/colors'
import { noFill, solidFill, solidFillFromRgb } from '../../common/drawing/format/fills'
import { drawingFields, shapeFields } from '../../common/drawing/objects/drawing-props'
import { silentRenderer } from '../../common/graphics/renderer.test-model'
import { typeTextIn } from '../blocks/container-typing'
import type { Document } from '../document/document'
import { CDocumentBackground, documentBackground } from '../document/document-settings'
import { allDrawings, graphicOf } from '../drawings/drawing-holders'
import './registrations'
import { WordEditor } from './word-editor'
import { cellFields } from '../tables/row-cell-changes'
import { Table } from '../tables/table'
import { CDocColor } from '../text/props/doc-color'
import { CShading, ShdClear } from '../text/props/shading-border-measure'
import { finishLayout } from '../layout/layout-slices'
import { drawDocumentPage } from '../layout/page-drawing'

beforeEach(() => {
  resetEngine()
  installTestFonts('gg')
})

/** Returns the text that is drawn in white. */
function whiteText(document: Document): string {
  finishLayout(document)
  let text = ''
  let brush = 0
  const renderer = silentRenderer({
    // A brush counts as white if its red part is 255, which is enough while no text here has a
    // colour of its own.
    setBrushColor: (red: number) => void (brush = red),
    fillGlyph: (_glyph: number, _x: number, _y: number, letters: readonly number[] = []) =>
      void (text += brush === 255 ? String.fromCodePoint(...letters) : ''),
  })
  drawDocumentPage(document, 0, renderer)
  return text
}

test('text of automatic colour contrasts with whatever is behind it', () => {
  const editor = new WordEditor()
  const { document } = editor
  const grey = (part: number) => new CDocColor({ r: part, g: part, b: part })
  editor.zyl_enterText('P')
  editor.zyl_addTable(3, 1)
  const { cells } = document.content.find(element => element instanceof Table)!.rows[0]!
  for (const [i, letter] of ['L', 'D', 'C'].entries()) typeTextIn(cells[i]!.content, letter)
  const shade = (cell: number, part: number) =>
    cellFields.Shd.set(cells[cell]!, new CShading({ Value: ShdClear, Fill: grey(part) }))
  shade(0, 240)
  shade(1, 20)
  editor.AddShapeOnCurrentPage('textRect')
  editor.zyl_enterText('S')
  const shape = graphicOf(allDrawings(document)[0]!)!
  // The shape's style would set a text colour.
  drawingFields.style.set(shape, undefined)
  const fillShape = (part: number | undefined) =>
    shapeFields.fill.set(shape, part === undefined ? noFill() : solidFillFromRgb(part, part, part))
  fillShape(240)
  // P and C lie on the white page, and L and S on light fills of 240, so D on 20 is the only white
  // letter.
  expect(whiteText(document)).toBe('D')
  fillShape(20)
  expect(whiteText(document)).toBe('DS')

  documentBackground.set(document, new CDocumentBackground({ Color: grey(0) }))
  fillShape(240)
  // On a black page P and C turn white too, while S stays dark on its own fill of 240.
  expect(whiteText(document)).toBe('PDC')
  fillShape(undefined)
  // Without a fill the shape shows the black page, so S is white.
  expect(whiteText(document)).toBe('PDCS')
  // The stored colour can be that of an earlier theme.
  const Unifill = solidFill(schemeColor(ThemeColorSlot.lt1))
  // The fill takes precedence over Color: black alone gave PDCS, but with the light theme colour
  // just D on its dark cell stays white.
  documentBackground.set(document, new CDocumentBackground({ Color: grey(0), Unifill }))
  expect(whiteText(document)).toBe('D')
})
