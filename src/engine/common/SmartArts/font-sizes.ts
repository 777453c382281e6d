/** Gives all shapes that belong together one font size, as large as the fullest of them allows. */
import { applyingToAll } from '../../word/blocks/container-selection'
import { getMinMaxContentWidth } from '../../word/blocks/content-widths'
import { isTextEmpty } from '../../word/blocks/text-queries'
import { isParagraph } from '../../word/text/layout/paragraph-spacing'
import { applyRunProps } from '../../word/text/paragraph/paragraph-run-props'
import { hasSameItems } from '../base/same-items'
import { Shape } from '../drawing/objects/shape/shape'
import { textBodyFields } from '../drawing/shape-text/shape-text-body'
import { getTextSurroundings } from '../drawing/shape-text/shape-text-styles'
import { getTextFrame } from '../drawing/shape-text/text-frame'
import { sizeOf } from './arrange'
import { fontGroupsOf, type FontGroup } from './layout/font-groups'
import type { CSmartArtPresNode } from './layout/presentation-tree'
import { layOutDiagram } from './layout/run'
import { getRelationMaps, type RelationMaps } from './relation-maps'
import type { CSmartArtDrawing } from './smartart-drawing'
import { pointsShownBy } from './text-of-points'
import {
  adaptIndents,
  addSpacing,
  adaptSpacing,
  bodyPropsFor,
  indentFactor,
  isWithoutInsets,
  sizeOfParagraph,
  textSizeOf,
  writtenRunsOf,
} from './text-spacing'

/** Smallest font size, in points. */
const smallest = 5

/**
 * Returns the largest whole font size up to `max` at which the text fits without broken words. Nothing in the document
 * changes. An empty shape is measured by its placeholder text. Undefined for a shape without text.
 */
function findFittingFontSize(shape: Shape, max: number, node?: CSmartArtPresNode): number | undefined {
  shape.recalculate()
  const shownText = shape.textContent && isTextEmpty(shape.textContent) ? shape.shownPrompt : shape.shownText
  const current = textSizeOf(shape)
  if (!shownText || !current) return undefined
  const { text } = shownText
  const fits = (size: number): boolean => {
    const bodyPr = bodyPropsFor(shape, size, node)
    const frame = getTextFrame(shape, bodyPr)
    const scale = size / current
    const indents = indentFactor(text.content.filter(isParagraph), scale)
    shape.showTextWith(getTextSurroundings(shape, { size: scale, lineReduction: 0, indents }))
    shownText.layOut(bodyPr, frame)
    return shownText.measured.fits && getMinMaxContentWidth(text).minimum <= frame.width
  }
  let [low, high] = [smallest, Math.floor(max)]
  while (low < high) {
    const middle = Math.ceil((low + high) / 2)
    if (fits(middle)) low = middle
    else high = middle - 1
  }
  shape.showTextWith(undefined)
  shape.onTextFrameChanged()
  return low
}

/**
 * Sets the font size of a text, with matching insets, list indents and spaces between paragraphs. Paragraphs that are
 * smaller than the first one stay smaller.
 */
function setSmartArtFontSize(shape: Shape, size: number, node?: CSmartArtPresNode): void {
  const { textBody } = shape
  if (!textBody) return
  const { lIns, tIns, rIns, bIns } = bodyPropsFor(shape, size, node)
  const current = textSizeOf(shape) ?? size
  const sizes = shape.getParagraphs().map(paragraph => {
    const ownSize = sizeOfParagraph(paragraph) ?? current
    return [paragraph, Math.max(Math.round((ownSize * size) / current), 1)] as const
  })
  adaptIndents(sizes)
  adaptSpacing(sizes)
  for (const [paragraph, FontSize] of sizes) applyingToAll(paragraph, content => applyRunProps(content, { FontSize }))
  textBodyFields.bodyPr.set(textBody, Object.assign(textBody.props.bodyPr.copy(), { lIns, tIns, rIns, bIns }))
}

/** Whether the user has chosen the font size. It then neither follows the size of other shapes nor limits it. */
function hasCustomSize(relations: RelationMaps, shape: Shape): boolean {
  return [...pointsShownBy({ relations }, shape), relations.points.get(shape.props.modelId ?? '')].some(
    point => point?.prSet?.custT === true,
  )
}

/**
 * Whether characters have another size than the one by which their paragraph is measured, for example because they were
 * pasted.
 */
function hasMixedSizes(shape: Shape): boolean {
  return shape.getParagraphs().some(paragraph => {
    const size = sizeOfParagraph(paragraph)
    return writtenRunsOf(paragraph).some(({ pr }) => pr.FontSize !== size)
  })
}

/** Fitted font sizes, with the theme, the frame of the text and the texts of points with which they were measured. */
const knownSizes = new WeakMap<Shape, { readonly size: number; readonly basis: readonly unknown[] }>()

const isEmpty = ({ textContent: text }: Shape): boolean => !text || isTextEmpty(text)

function fittedSize(relations: RelationMaps, shape: Shape, max: number, node?: CSmartArtPresNode): number | undefined {
  const texts = pointsShownBy({ relations }, shape).map(({ t }) => t)
  const basis = [shape.parent?.colorContext?.theme, shape.extX, shape.extY, shape.props.txXfrm, ...texts]
  const known = knownSizes.get(shape)
  // A shape without points can have a new text.
  if (known && texts.length > 0 && hasSameItems(known.basis, basis)) return known.size
  const size = findFittingFontSize(shape, max, node)
  if (size !== undefined) knownSizes.set(shape, { size, basis })
  return size
}

/** Font sizes that shapes had before their text was edited. */
const firstSizes = new WeakMap<Shape, number>()

/**
 * Makes the text in all shapes as large as their groups allow, as part of the current undo step. Without a layout that
 * defines groups, each changed shape is fitted alone, and its text is at most as large as it was at first.
 */
export function syncSmartArtFontSizes(diagram: CSmartArtDrawing, changed: ReadonlySet<Shape>): void {
  const { drawingPart: part, art } = diagram
  const model = art.dataPart?.dataModel
  if (!part || !model) return
  diagram.recalculate()
  const relations = getRelationMaps(model)
  const shapes = new Map(
    part.allDrawings.flatMap(drawing => (drawing instanceof Shape ? [[drawing.props.modelId, drawing] as const] : [])),
  )
  const root = layOutDiagram(art, sizeOf(diagram))?.root
  const nodes = new Map(root?.subtree.map(node => [shapes.get(node.known?.modelId), node]))
  for (const [shape, node] of nodes) if (shape && isWithoutInsets(shape)) addSpacing(shape, node)
  for (const shape of changed) {
    const size = textSizeOf(shape)
    if (size !== undefined && hasMixedSizes(shape) && !hasCustomSize(relations, shape)) {
      setSmartArtFontSize(shape, size, nodes.get(shape))
    }
  }
  const sizes = new Map<FontGroup, number>()
  const groups = root ? fontGroupsOf(root) : []
  const membersOf = (group: FontGroup): readonly Shape[] =>
    group.members
      .flatMap(({ known }) => shapes.get(known?.modelId) ?? [])
      .filter(shape => !hasCustomSize(relations, shape))
  for (const group of groups) {
    const filled = membersOf(group).filter(shape => !isEmpty(shape))
    const fitting = filled.map(shape => fittedSize(relations, shape, group.most, nodes.get(shape)) ?? group.most)
    sizes.set(group, Math.min(group.most, ...fitting))
  }
  for (const group of groups) {
    const limits = group.limits.map(limit => Math.floor((sizes.get(limit.group) ?? group.most) * limit.factor))
    const size = Math.max(Math.min(sizes.get(group) ?? group.most, ...limits), smallest)
    for (const shape of membersOf(group)) {
      shapes.delete(shape.props.modelId)
      const node = nodes.get(shape)
      // The placeholder text of an empty shape doesn't make the text of other shapes smaller.
      const ownSize = isEmpty(shape) ? Math.min(fittedSize(relations, shape, group.most, node) ?? size, size) : size
      if (textSizeOf(shape) !== ownSize || isWithoutInsets(shape)) setSmartArtFontSize(shape, ownSize, node)
    }
  }
  for (const shape of shapes.values()) if (changed.has(shape) && !hasCustomSize(relations, shape)) fitAlone(shape)
}

function fitAlone(shape: Shape): void {
  const present = textSizeOf(shape)
  if (!present || isEmpty(shape)) return
  const first = firstSizes.get(shape) ?? present
  firstSizes.set(shape, first)
  const size = findFittingFontSize(shape, first)
  if (size !== undefined && size !== present) setSmartArtFontSize(shape, size)
}
