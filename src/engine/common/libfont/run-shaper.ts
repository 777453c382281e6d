/*
 * Cuts a text into runs of equal direction, font and script, lets the face shape them and groups
 * the resulting glyphs into clusters. The runs are put in visual order along the way, so callers
 * can draw the clusters by moving a pen to the right. Widths leave here in mm per point of font
 * size, which makes the result independent of the size.
 */
import { millimetresPerPoint } from '../base/constants/units'
import { resolveBidi, visualOrder } from './bidi-queue'
import { splitTextByFallback } from './fallback-runs'
import type { ShapedGlyph } from './font-engine/font-module'
import {
  NoGrapheme,
  type GraphemeId,
  type ShapedCluster,
  type ShapedText,
  type ShapingOptions,
  type TextDirection,
} from './font-types'
import { internGrapheme, type GraphemeGlyph } from './graphemes'
import { getShapingScript, type StyledFace } from './styled-face'
import { CommonScript, InheritedScript, type Script } from './unicode/scripts'

/**
 * Converts a text into clusters from left to right. If a direction is given, it applies to the whole text. Otherwise
 * the characters determine the direction of each part.
 */
export function shapeText(codePoints: readonly number[], face: StyledFace, options: ShapingOptions = {}): ShapedText {
  if (options.direction)
    return { clusters: shapeOneWay(codePoints, face, options.direction, options), direction: options.direction }
  const { direction, levels } = resolveBidi(codePoints)
  const parts: { level: number; codePoints: number[] }[] = []
  for (const [index, codePoint] of codePoints.entries()) {
    const level = levels[index]!
    if (parts.at(-1)?.level === level) parts.at(-1)!.codePoints.push(codePoint)
    else parts.push({ level, codePoints: [codePoint] })
  }
  // Code points inside a part stay in text order, and shapeOneWay handles the reversal for odd
  // levels. Levels 0, 0, 1, 1, 0 give three parts, of 2, 2 and 1 code points.
  const clusters = visualOrder(parts.map(part => part.level)).flatMap(index => {
    const { level, codePoints: part } = parts[index]!
    return shapeOneWay(part, face, level % 2 === 1 ? 'rtl' : 'ltr', options)
  })
  return { clusters, direction }
}

function shapeOneWay(
  codePoints: readonly number[],
  face: StyledFace,
  direction: TextDirection,
  options: ShapingOptions,
): ShapedCluster[] {
  const runs = splitTextByFallback(codePoints, face).flatMap(run =>
    splitByScript(run.codePoints, options.script).map(part => ({ face: run.face, ...part })),
  )
  // Runs are found in text order, but the last one stands leftmost in text from right to left.
  if (direction === 'rtl') runs.reverse()
  return runs.flatMap(run => shapeRun(run.face, run.codePoints, run.script, direction, options))
}

interface ScriptRun {
  script: Script
  readonly codePoints: number[]
}

/** Splits a text by script. Punctuation and combining marks belong to the script around them. */
function splitByScript(codePoints: readonly number[], textScript: Script | undefined): ScriptRun[] {
  if (textScript) return [{ script: textScript, codePoints: [...codePoints] }]
  const runs: ScriptRun[] = []
  for (const codePoint of codePoints) {
    const script = getShapingScript(codePoint)
    const run = runs.at(-1)
    // A new run starts where two definite scripts meet. In '(a字' the bracket starts a shared run,
    // a turns it into a Latin one, and 字 starts the next.
    if (!run || (script !== run.script && !isShared(script) && !isShared(run.script)))
      runs.push({ script, codePoints: [codePoint] })
    else {
      run.codePoints.push(codePoint)
      if (isShared(run.script)) run.script = script
    }
  }
  return runs
}

const isShared = (script: Script) => script === CommonScript || script === InheritedScript

function shapeRun(
  face: StyledFace,
  codePoints: readonly number[],
  script: Script,
  direction: TextDirection,
  options: ShapingOptions,
): ShapedCluster[] {
  const glyphs = face.shape(codePoints, { ...options, script, direction })
  const clusters: ShapedCluster[] = []
  const unit = millimetresPerPoint / face.unitsPerEm
  /** Index of the first code point of the previous cluster, which follows this one in text from right to left. */
  let next = codePoints.length
  for (let start = 0; start < glyphs.length;) {
    let end = start + 1
    const first = glyphs[start]!.cluster
    while (end < glyphs.length && glyphs[end]!.cluster === first) end++
    // Cluster values are indexes of code points, rising in text from left to right and falling in
    // the other direction. With values 2 and 0 for three code points in an rtl run, the first
    // cluster gets code point 2, and the second gets 0 and 1.
    const following = direction === 'rtl' ? next : (glyphs[end]?.cluster ?? codePoints.length)
    const characters = codePoints.slice(first, following)
    const { grapheme, width } = composeGrapheme(face, glyphs.slice(start, end), characters)
    clusters.push({ grapheme, advance: width * unit, codePoints: characters.length })
    next = first
    start = end
  }
  return clusters
}

function composeGrapheme(
  face: StyledFace,
  shaped: readonly ShapedGlyph[],
  codePoints: readonly number[],
): { grapheme: GraphemeId; width: number } {
  const glyphs: GraphemeGlyph[] = []
  let width = 0
  for (const { glyph, advance, offsetX, offsetY } of shaped) {
    // Glyphs without ink, such as a space, are not stored but still widen the cluster. After an
    // advance of 500, a mark with offset -200 is placed at x = 300.
    if (face.box(glyph)) glyphs.push({ glyph, x: width + offsetX, y: offsetY })
    width += advance
  }
  // A cluster without ink needs no id, as there is nothing to draw, but its width still moves the
  // pen in drawClusters.
  return { grapheme: glyphs.length > 0 ? internGrapheme(face, glyphs, codePoints) : NoGrapheme, width }
}
