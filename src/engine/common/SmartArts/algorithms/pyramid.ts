import type { Bounds } from '../../../word/text/layout/layout-records'
import { lengthOf } from '../layout/constraints'
import type { CSmartArtPresNode } from '../layout/presentation-tree'
import type { CSmartArtShadowShape } from '../layout/shadow-shape'
import { ConstraintType, ParameterId } from '../model/codes'
import { parameterWords } from '../model/parameters'
import { contentOf, setNodeSize } from './areas'

const { linDir, pyraAcctPos } = parameterWords

/**
 * Lays out a pyramid, whose levels are pieces of a triangle from top to bottom. The triangle stands on its tip if the
 * parameter `linDir` is `fromT`. A level can be a node with several shapes: the piece of the triangle, its text, and an
 * accent beside it with its own text.
 */
export function layOutPyramid(node: CSmartArtPresNode): void {
  setNodeSize(node, lengthOf(node, ConstraintType.w), lengthOf(node, ConstraintType.h))
  const { width, height } = node.shape
  const levels = contentOf(node).map(level => ({ level, parts: partsOf(node, level) }))
  const isInverted = node.parameter(ParameterId.linDir) === linDir.fromT
  const hasAccents = levels.some(({ parts }) => parts.accent)
  const base = width * (1 - (hasAccents ? lengthOf(node, ConstraintType.pyraAcctRatio) : 0))
  const isAccentLeft = hasAccents && node.parameter(ParameterId.pyraAcctPos) === pyraAcctPos.bef
  const middle = isAccentLeft ? width - base / 2 : base / 2
  const factors = levels.map(({ level }) => level.known?.prSet?.custScaleY || 1)
  const unit = height / factors.reduce((sum, factor) => sum + factor, 0)
  let top = 0
  levels.forEach(({ level, parts }, index) => {
    const levelHeight = unit * (factors[index] ?? 1)
    const edges = [top, top + levelHeight].map(y => widthAt(y, height, base, isInverted))
    const [wide, narrow] = [Math.max(...edges), Math.min(...edges)]
    const box: Box = { left: middle - wide / 2, top, width: wide, height: levelHeight }
    top += levelHeight
    const slant = (wide - narrow) / 2
    if (!parts.piece) {
      putPiece(level.shape, box, slant, isInverted)
      return
    }
    put(level.shape, { left: 0, top: box.top, width, height: levelHeight })
    const inside = { ...box, top: 0 }
    putPiece(parts.piece.shape, inside, slant, isInverted)
    for (const { shape } of parts.others) {
      put(shape, inside)
      shape.textArea = textAreaOf(inside, slant, isInverted)
    }
    const accent = accentBeside(inside, slant, width, isAccentLeft)
    if (parts.accent) putAccent(parts.accent.shape, accent, slant, { isInverted, isAccentLeft })
    if (parts.accentText) {
      const left = isAccentLeft ? accent.left : accent.left + slant
      put(parts.accentText.shape, { ...accent, left, width: accent.width - slant })
    }
  })
}

interface LevelParts {
  readonly piece: CSmartArtPresNode | undefined
  readonly accent: CSmartArtPresNode | undefined
  readonly accentText: CSmartArtPresNode | undefined
  readonly others: readonly CSmartArtPresNode[]
}

/** Returns the shapes of a level by their role. The parameters of the pyramid contain their names. */
function partsOf(pyramid: CSmartArtPresNode, level: CSmartArtPresNode): LevelParts {
  const children = contentOf(level)
  const named = (id: ParameterId): CSmartArtPresNode | undefined =>
    children.find(({ name }) => name === pyramid.parameter(id))
  const accent = named(ParameterId.pyraAcctBkgdNode)
  const accentText = named(ParameterId.pyraAcctTxNode)
  const rest = children.filter(child => child !== accent && child !== accentText)
  const piece = named(ParameterId.pyraLvlNode) ?? rest[0]
  return { piece, accent, accentText, others: rest.filter(child => child !== piece) }
}

function widthAt(y: number, height: number, base: number, isInverted: boolean): number {
  return height > 0 ? base * (isInverted ? 1 - y / height : y / height) : 0
}

interface Box {
  readonly left: number
  readonly top: number
  readonly width: number
  readonly height: number
}

function put(shape: CSmartArtShadowShape, { left, top, width, height }: Box): void {
  shape.x = left
  shape.y = top
  shape.setSize(width, height)
}

/** Converts a slant to the unit of preset shapes, which is a fraction of the shorter side. */
const inParts = (slant: number, { width, height }: Box): number => slant / (Math.min(width, height) || 1)

function putPiece(shape: CSmartArtShadowShape, box: Box, slant: number, isInverted: boolean): void {
  put(shape, box)
  shape.adjustments = new Map([[1, inParts(slant, box)]])
  // The text area turns with the shape.
  shape.textArea = textAreaOf(box, slant, false)
  if (isInverted) shape.rotation = Math.PI
}

/**
 * Returns the largest area that lies inside a level, as shares of its width and height. It is at the broad side, which
 * is the upper one if `isInverted` is set.
 */
function textAreaOf({ width }: Box, slant: number, isInverted: boolean): Bounds {
  const high = slant > 0 ? Math.min(width / (4 * slant), 1) : 1
  const left = width > 0 ? (slant * high) / width : 0
  return { left, right: 1 - left, top: isInverted ? 0 : 1 - high, bottom: isInverted ? high : 1 }
}

/** Returns the area from the slanted edge of the level to the side of the pyramid. */
function accentBeside({ left, top, width, height }: Box, slant: number, whole: number, isLeft: boolean): Box {
  const start = isLeft ? 0 : left + width - slant
  return { left: start, top, width: (isLeft ? left + slant : whole) - start, height }
}

function putAccent(
  shape: CSmartArtShadowShape,
  box: Box,
  slant: number,
  { isInverted, isAccentLeft }: { readonly isInverted: boolean; readonly isAccentLeft: boolean },
): void {
  put(shape, box)
  const slope = inParts(slant, box)
  const isFirst = isAccentLeft !== isInverted
  shape.adjustments = new Map([
    [1, isFirst ? slope : 0],
    [2, isFirst ? 0 : slope],
  ])
  if (!isInverted) shape.rotation = Math.PI
}
