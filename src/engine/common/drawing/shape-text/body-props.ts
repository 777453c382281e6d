import { VerticalText } from '../../base/constants/drawing-codes'
import { CTextBodyProps } from '../format/text-body-properties'
import type { GraphicObjectBase } from '../objects/graphic-object-base'
import { placeholderChain } from './placeholder-chain'

const noProps = new CTextBodyProps().share()

/** Returns the text frame properties that are set on the drawing itself, or undefined if there are none. */
export function getOwnBodyProps({ props }: GraphicObjectBase): Readonly<CTextBodyProps> | undefined {
  return props.isWordShape ? props.bodyPr : props.txBody?.props.bodyPr
}

/**
 * Returns the effective text frame properties: those of the drawing itself, merged over those of the placeholders from
 * which it inherits.
 */
export function getBodyProps(drawing: GraphicObjectBase): Readonly<CTextBodyProps> {
  const ownProps = getOwnBodyProps(drawing) ?? noProps
  const inherited = placeholderChain(drawing)
    .map(getOwnBodyProps)
    .filter(props => props !== undefined)
  if (inherited.length === 0) return ownProps
  const [farthest = noProps, ...others] = inherited.toReversed()
  return [...others, ownProps].reduce((props, nearer) => props.merge(nearer), farthest.copy()).share()
}

const clockwise: ReadonlySet<unknown> = new Set([VerticalText.vert, VerticalText.eaVert, VerticalText.mongolianVert])

/** Returns the angle by which vertical text is rotated, in radians. */
export function verticalTurn({ vert }: Readonly<CTextBodyProps>): number {
  if (clockwise.has(vert)) return Math.PI / 2
  return vert === VerticalText.vert270 ? (3 * Math.PI) / 2 : 0
}

/** Whether the text is vertical as in East Asia, where only letters of other scripts lie on their side. */
export function hasUprightLetters({ vert }: Readonly<CTextBodyProps>): boolean {
  return vert === VerticalText.eaVert || vert === VerticalText.mongolianVert
}

/** Whether the letters are upright and below each other. */
export function isStacked({ vert }: Readonly<CTextBodyProps>): boolean {
  return vert === VerticalText.wordArtVert || vert === VerticalText.wordArtVertRtl
}
