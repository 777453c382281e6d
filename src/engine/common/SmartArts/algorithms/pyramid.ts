import { lengthOf } from '../layout/constraints'
import type { CSmartArtPresNode } from '../layout/presentation-tree'
import { ConstraintType, ParameterId } from '../model/codes'
import { parameterWords } from '../model/parameters'
import { contentOf, scaleContent, takeSize } from './areas'

const { linDir, pyraAcctPos } = parameterWords

/**
 * Levels of a triangle, the first at the top. It stands on its last one, or on its tip with `linDir` fromT. Beside the levels may be
 * room for accents, which are the second shapes of their nodes.
 */
export function layOutPyramid(node: CSmartArtPresNode): void {
  takeSize(node, lengthOf(node, ConstraintType.w), lengthOf(node, ConstraintType.h))
  const { width, height } = node.shape
  const levels = contentOf(node)
  const isInverted = node.parameter(ParameterId.linDir) === linDir.fromT
  const accents = levels.some(level => contentOf(level).length > 1) ? lengthOf(node, ConstraintType.pyraAcctRatio) : 0
  const base = width * (1 - accents)
  const isAccentLeft = accents > 0 && node.parameter(ParameterId.pyraAcctPos) === pyraAcctPos.bef
  const middle = isAccentLeft ? width - base / 2 : base / 2
  const factors = levels.map(({ known }) => known?.prSet?.custScaleY || 1)
  const unit = height / factors.reduce((sum, factor) => sum + factor, 0)
  let top = 0
  levels.forEach((level, index) => {
    const levelHeight = unit * (factors[index] ?? 1)
    const [above, below] = [
      widthAt(top, height, base, isInverted),
      widthAt(top + levelHeight, height, base, isInverted),
    ]
    const wide = Math.max(above, below)
    placeLevel(level, { middle, top, wide, narrow: Math.min(above, below), height: levelHeight }, isInverted)
    top += levelHeight
  })
}

function widthAt(y: number, height: number, base: number, isInverted: boolean): number {
  return height > 0 ? base * (isInverted ? 1 - y / height : y / height) : 0
}

interface Level {
  readonly middle: number
  readonly top: number
  readonly wide: number
  readonly narrow: number
  readonly height: number
}

function placeLevel(node: CSmartArtPresNode, { middle, top, wide, narrow, height }: Level, isInverted: boolean): void {
  const { shape } = node
  const { width: oldWidth, height: oldHeight } = shape
  shape.setSize(wide, height)
  shape.x = middle - wide / 2
  shape.y = top
  if (oldWidth > 0 && oldHeight > 0) scaleContent(node, wide / oldWidth, height / oldHeight)
  // The slope is measured in parts of the shorter side.
  const slope = (wide - narrow) / 2 / Math.min(wide, height)
  for (const { shape: drawn } of [node, ...node.children]) {
    drawn.adjustments = new Map([[1, slope]])
    if (isInverted) drawn.rotation = Math.PI
  }
}
