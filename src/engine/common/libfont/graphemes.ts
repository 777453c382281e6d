import { millimetresPerPoint } from '../base/constants/units'
import { onResetEngine } from '../base/reset-engine'
import type { RendererBase } from '../graphics/renderer-base'
import { NoGrapheme, type GraphemeId, type ShapedCluster } from './font-types'
import type { StyledFace } from './styled-face'

/** Glyph of a cluster with its position in font units, relative to the position of the cluster. y grows upwards. */
export interface GraphemeGlyph {
  readonly glyph: number
  readonly x: number
  readonly y: number
}

interface Grapheme {
  readonly face: StyledFace
  readonly glyphs: readonly GraphemeGlyph[]
  readonly codePoints: readonly number[]
}

const graphemes: (Grapheme | undefined)[] = [undefined]
let idsOfFace = new WeakMap<StyledFace, Map<number | string, GraphemeId>>()

onResetEngine(() => {
  graphemes.length = 1
  idsOfFace = new WeakMap()
})

/** Removes the clusters of some faces, which are then no longer drawn. */
export function forgetGraphemes(isForgotten: (face: StyledFace) => boolean): void {
  graphemes.forEach((grapheme, id) => {
    if (grapheme && isForgotten(grapheme.face)) graphemes[id] = undefined
  })
}

/** Returns the id of a cluster. The same cluster of a face always has the same id. */
export function internGrapheme(
  face: StyledFace,
  glyphs: readonly GraphemeGlyph[],
  codePoints: readonly number[],
): GraphemeId {
  let ids = idsOfFace.get(face)
  if (!ids) idsOfFace.set(face, (ids = new Map()))
  const [first] = glyphs
  const isPlain = glyphs.length === 1 && codePoints.length === 1 && first!.x === 0 && first!.y === 0
  const key = isPlain
    ? first!.glyph * 0x110000 + codePoints[0]!
    : `${codePoints.join()}:${glyphs.map(({ glyph, x, y }) => `${glyph},${x},${y}`).join()}`
  let id = ids.get(key)
  if (id === undefined) {
    id = graphemes.length
    graphemes.push({ face, glyphs, codePoints })
    ids.set(key, id)
  }
  return id
}

type GlyphRenderer = Pick<RendererBase, 'setFontByName' | 'fillGlyph'>

/** Draws a cluster at (x, y) in mm. `size` is the font size in points. */
export function drawGrapheme(id: GraphemeId, renderer: GlyphRenderer, x: number, y: number, size: number): void {
  const grapheme = id === NoGrapheme ? undefined : graphemes[id]
  if (!grapheme) return
  const { face, glyphs, codePoints } = grapheme
  const unit = (size * millimetresPerPoint) / face.unitsPerEm
  renderer.setFontByName(face.family, size, face.style)
  // Only the first glyph has the characters, so that text read back from the output contains them once.
  glyphs.forEach((item, index) =>
    renderer.fillGlyph(item.glyph, x + item.x * unit, y - item.y * unit, index === 0 ? codePoints : []),
  )
}

/** Returns the width of successive clusters, in mm per point of font size. */
export function clustersWidth(clusters: readonly ShapedCluster[]): number {
  return clusters.reduce((width, { advance }) => width + advance, 0)
}

/** Draws successive clusters, with the first one at (x, y) in mm. `size` is the font size in points. */
export function drawClusters(
  clusters: readonly ShapedCluster[],
  renderer: GlyphRenderer,
  x: number,
  y: number,
  size: number,
): void {
  let pen = x
  for (const { grapheme, advance } of clusters) {
    drawGrapheme(grapheme, renderer, pen, y, size)
    pen += advance * size
  }
}
