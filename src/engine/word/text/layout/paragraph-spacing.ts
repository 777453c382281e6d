import { millimetresPerPoint } from '../../../common/base/constants/units'
import { BlockElementType, type BlockElement } from '../block-element'
import type { Direction } from '../item-contract'
import { compiledProps, surroundingsOf } from '../paragraph/compiled-props'
import type { CParagraph } from '../paragraph/paragraph'
import type { CParagraphProps } from '../props/paragraph-props'
import type { CBorder } from '../props/shading-border-measure'
import { finite, isNear } from '../props/text-constants'

export function isParagraph(element: BlockElement | undefined): element is BlockElement & CParagraph {
  return element?.elementType === BlockElementType.Paragraph
}

/**
 * Returns the next element in a direction in the flow of the text. Frames are skipped, because they are beside the
 * flow. For a paragraph in a frame, only paragraphs of the same frame count.
 */
export function flowNeighbour(paragraph: CParagraph, direction: Direction): BlockElement | undefined {
  const { FramePr: frame } = compiledProps(paragraph).ParaPr
  let element = direction > 0 ? paragraph.next : paragraph.previous
  for (; element; element = direction > 0 ? element.next : element.previous) {
    const other = isParagraph(element) ? compiledProps(element).ParaPr.FramePr : undefined
    if (frame) return other?.isEqual(frame) ? element : undefined
    if (!other) return element
  }
  return undefined
}

/** Spaces and borders above and below the lines of a paragraph. Lengths are in mm. */
export interface ParagraphEdges {
  /** Space to the paragraph before, in addition to that paragraph's own space after. */
  readonly spaceBefore: number
  readonly spaceAfter: number
  /** Border line above the paragraph, or undefined if it has none. */
  readonly topBorder: Readonly<CBorder> | undefined
  /** Height of the top border with its distances. */
  readonly topRoom: number
  readonly bottomBorder: Readonly<CBorder> | undefined
  /** Height of the bottom border with its distance. */
  readonly bottomRoom: number
  /**
   * Whether the paragraph is in the same border box as the one before. The space between both is then in the box too.
   */
  readonly isJoinedAbove: boolean
  /** Whether the paragraph is in the same border box as the next one. The space between both is then in the box too. */
  readonly isJoinedBelow: boolean
}

const automaticSpace = 14 * millimetresPerPoint

/** Returns the spaces and borders of a paragraph, which also depend on its neighbours: see `haveEdgesChanged`. */
export function paragraphEdges(paragraph: CParagraph): ParagraphEdges {
  const { ParaPr: props } = compiledProps(paragraph)
  const [before, after] = [flowNeighbour(paragraph, -1), flowNeighbour(paragraph, 1)]
  const [previous, next] = [before, after].map(element => (isParagraph(element) ? element : undefined))
  const previousProps = previous && compiledProps(previous).ParaPr
  const nextProps = next && compiledProps(next).ParaPr

  let spaceBefore = spaceTowards(paragraph, props, previous, previousProps, 'Before')
  // In shapes, the spaces of both paragraphs are added together.
  if (previous && previousProps && !surroundingsOf(paragraph).shape) {
    spaceBefore = Math.max(spaceBefore - spaceTowards(previous, previousProps, paragraph, props, 'After'), 0)
  }

  const isJoinedAbove = previousProps !== undefined && haveSameBorderBox(previousProps, props)
  const isJoinedBelow = nextProps !== undefined && haveSameBorderBox(props, nextProps)
  const { Top: top, Bottom: bottom, Between: between } = props.Brd
  const topBorder = visibleBorder(isJoinedAbove ? between : top)
  const bottomBorder = isJoinedBelow ? undefined : visibleBorder(bottom)
  return {
    spaceBefore,
    spaceAfter: spaceTowards(paragraph, props, next, nextProps, 'After'),
    topBorder,
    // The border between two paragraphs has a distance to both.
    topRoom: borderRoom(topBorder) + (isJoinedAbove ? finite(topBorder?.Space) : 0),
    bottomBorder,
    bottomRoom: borderRoom(bottomBorder),
    isJoinedAbove,
    isJoinedBelow,
  }
}

function spaceTowards(
  paragraph: CParagraph,
  props: Readonly<CParagraphProps>,
  neighbour: CParagraph | undefined,
  neighbourProps: Readonly<CParagraphProps> | undefined,
  side: 'Before' | 'After',
): number {
  const { Spacing: spacing, ContextualSpacing: isContextual } = props
  if (neighbour && isContextual && paragraph.pr.PStyle === neighbour.pr.PStyle) return 0
  if (!spacing[`${side}AutoSpacing`]) return Math.max(finite(spacing[side]), 0)
  const isInList = props.NumPr !== undefined && props.NumPr.NumId === neighbourProps?.NumPr?.NumId
  const isAtEdge = (side === 'Before' ? paragraph.previous : paragraph.next) === undefined
  return isInList || (isAtEdge && isInCell(paragraph)) ? 0 : automaticSpace
}

function isInCell({ parent }: CParagraph): boolean {
  return parent?.isLastCellOfRow() !== undefined
}

function visibleBorder(border: Readonly<CBorder> | undefined): Readonly<CBorder> | undefined {
  return border?.hasLine ? border : undefined
}

/** Returns the thickness of a border with its distance to the text, in mm. */
export function borderRoom(border: Readonly<CBorder> | undefined): number {
  return border?.hasLine ? Math.max(finite(border.Size) + finite(border.Space), 0) : 0
}

/**
 * Whether two consecutive paragraphs share one border box. They do if their indents and outer borders are equal; the
 * border between them doesn't matter.
 */
function haveSameBorderBox(a: Readonly<CParagraphProps>, b: Readonly<CParagraphProps>): boolean {
  const [startA, endA] = boxIndents(a)
  const [startB, endB] = boxIndents(b)
  if (!isNear(startA, startB) || !isNear(endA, endB)) return false
  return (['Top', 'Bottom', 'Left', 'Right'] as const).every(side => {
    const [left, right] = [a.Brd[side], b.Brd[side]]
    return left === right || (!left?.hasLine && !right?.hasLine) || (left && right && left.isEqual(right)) === true
  })
}

function boxIndents({ Ind: indent, Bidi: isRightToLeft }: Readonly<CParagraphProps>): readonly [number, number] {
  const left = finite(indent.Left)
  const start = Math.min(left, left + finite(indent.FirstLine))
  const right = finite(indent.Right)
  return isRightToLeft ? [right, start] : [start, right]
}

/** Whether neighbours now give the paragraph different spaces or borders than at its last layout. */
export function haveEdgesChanged(paragraph: CParagraph): boolean {
  const { layoutMemory: memory } = paragraph
  return memory !== undefined && memory.edges !== edgesKey(paragraphEdges(paragraph))
}

let lastKey = ''

/**
 * Returns a string that is the same for equal edges. Most paragraphs of a text have the same edges, and share one
 * string.
 */
export function edgesKey({ topBorder, bottomBorder, ...edges }: ParagraphEdges): string {
  const key = [...Object.values(edges), topBorder !== undefined, bottomBorder !== undefined].join()
  if (key !== lastKey) lastKey = key
  return lastKey
}
