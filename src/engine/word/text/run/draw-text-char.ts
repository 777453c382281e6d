import type { RendererBase } from '../../../common/graphics/renderer-base'
import type { GraphemeId } from '../../../common/libfont/font-types'
import { drawGrapheme } from '../../../common/libfont/graphemes'
import type { CTextChar } from './text-char'

type CharRenderer = Pick<RendererBase, 'setFontByName' | 'fillGlyph' | 'saveState' | 'restoreState' | 'addClipRect'>

/**
 * Draws a character in the brush colour, with the left end of its baseline at (x, y). A character in a comb is clipped
 * to its cell, between the top and bottom of `line`. `grapheme` is drawn instead of the shaped one, unless the element
 * has a `substitute`. Lengths are in mm.
 */
export function drawTextChar(
  element: CTextChar,
  renderer: CharRenderer,
  x: number,
  y: number,
  line: { readonly top: number; readonly bottom: number },
  grapheme: GraphemeId = element.grapheme,
): void {
  const { combCell, substitute, fontSize } = element
  const drawn = substitute?.grapheme ?? grapheme
  if (!combCell) {
    drawGrapheme(drawn, renderer, x, y, fontSize)
    return
  }
  renderer.saveState()
  renderer.addClipRect(x, line.top, combCell.cellWidth, line.bottom - line.top)
  drawGrapheme(drawn, renderer, x + combCell.offset, y, fontSize)
  renderer.restoreState()
}
