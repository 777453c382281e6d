/**
 * Stores what a user does to the shapes of a diagram in the diagram's data, because the next layout creates the shapes
 * again from this data.
 */
import { hasSameItems } from '../base/same-items'
import { runsOf } from '../../word/text/paragraph/paragraph-content'
import type { CParagraph } from '../../word/text/paragraph/paragraph'
import { getText } from '../../word/text/paragraph/paragraph-text'
import type { CTextRun } from '../../word/text/run/text-run'
import { CShapeProps } from '../drawing/format/shape-properties'
import { drawingFields, type CDrawingProps } from '../drawing/objects/drawing-props'
import type { GraphicObjectBase } from '../drawing/objects/graphic-object-base'
import { Shape } from '../drawing/objects/shape/shape'
import { addToGroup, removeFromGroup, type CShapeGroup } from '../drawing/objects/shape/shape-group'
import { arrange, isDrawnAsLaidOut, type DrawnDiagram } from './arrange'
import { ChangedData } from './changed-data'
import { holdPlaces, keepPlace } from './custom-places'
import type { CSmartArtDrawingGroup } from './drawing-part'
import { syncSmartArtFontSizes } from './font-sizes'
import type { RelationMaps } from './relation-maps'
import { removePoints } from './removed-points'
import type { CSmartArtDrawing } from './smartart-drawing'
import { pointsShownBy, pushTextToPoints } from './text-of-points'
import { writtenRunsOf } from './text-spacing'

/** A shape as it was before a command. */
interface Member {
  readonly drawing: GraphicObjectBase
  readonly group: CShapeGroup
  readonly index: number
  readonly props: Readonly<CDrawingProps>
  readonly text: TextState
}

type TextState = ReadonlyMap<CParagraph, ParagraphState>

interface ParagraphState {
  readonly pr: CParagraph['pr']
  readonly text: string
  /** Properties of all runs. Records never change, so they are compared by identity. */
  readonly looks: readonly CTextRun['pr'][]
  /** Font sizes of the first run, by which the paragraph is measured, and of all characters. */
  readonly sizes: ReadonlySet<number | undefined>
}

function textStateOf(drawing: GraphicObjectBase): TextState {
  const paragraphs = drawing instanceof Shape ? drawing.getParagraphs() : []
  return new Map(paragraphs.map(paragraph => [paragraph, paragraphStateOf(paragraph)]))
}

function paragraphStateOf(paragraph: CParagraph): ParagraphState {
  const [runs, written] = [[...runsOf(paragraph)], writtenRunsOf(paragraph)]
  const looks = runs.map(({ pr }) => pr)
  const sizes = new Set([...runs.slice(0, 1), ...written].map(({ pr }) => pr.FontSize))
  return { pr: paragraph.pr, text: getText(paragraph), looks, sizes }
}

function isSameText(before: TextState, after: TextState): boolean {
  const [old, now] = [[...before], [...after]]
  return (
    old.length === now.length &&
    old.every(([paragraph, state], index) => {
      const [other, { pr, text, looks }] = now[index]!
      return paragraph === other && state.pr === pr && state.text === text && hasSameItems(state.looks, looks)
    })
  )
}

/**
 * Records the state of all shapes. The returned function must be called after a command, as part of its undo step. It
 * stores what the command has changed. Returns undefined if the diagram has no shapes or no data.
 */
export function watchMembers(diagram: CSmartArtDrawing): (() => void) | undefined {
  const { drawingPart: part } = diagram
  if (!part || !diagram.art.dataPart) return undefined
  const begin = ++moment
  const atStart = stateOf(diagram, part)
  return () => {
    // The command has ungrouped or deleted the diagram.
    if (diagram.deleted || diagram.drawingPart !== part) return
    const last = lastKept.get(diagram)
    keepChanges(diagram, part, last && last.moment > begin ? last.state : atStart)
    lastKept.set(diagram, { moment: ++moment, state: stateOf(diagram, part) })
  }
}

let moment = 0

/**
 * State of each diagram after its last stored changes. Commands can be nested. The outer one must not store again what
 * the inner one has stored.
 */
const lastKept = new WeakMap<CSmartArtDrawing, { readonly moment: number; readonly state: State }>()

/** State of a diagram at one moment. */
interface State {
  readonly members: readonly Member[]
  readonly relations: RelationMaps
  readonly drawn: DrawnDiagram
}

function stateOf(diagram: CSmartArtDrawing, part: CSmartArtDrawingGroup): State {
  const { art, props } = diagram
  const members = membersOf(part)
  const shapeFrames = new Map(members.map(member => [member.props.modelId ?? '', member.props.spPr.xfrm]))
  const drawn = { art, frame: props.spPr.xfrm, part: part.props.spPr.xfrm, shapeFrames }
  return { members, relations: new ChangedData(diagram).relations, drawn }
}

function membersOf(group: CShapeGroup): readonly Member[] {
  return group.spTree.flatMap((drawing, index): readonly Member[] =>
    'spTree' in drawing
      ? membersOf(drawing as CShapeGroup)
      : [{ drawing, group, index, props: drawing.props, text: textStateOf(drawing) }],
  )
}

function keepChanges(
  diagram: CSmartArtDrawing,
  part: CSmartArtDrawingGroup,
  { members, relations, drawn }: State,
): void {
  const { extX, extY } = diagram.props.spPr.xfrm
  // Shapes that have grown with the whole diagram weren't resized by the user.
  const isResized = extX !== drawn.frame.extX || extY !== drawn.frame.extY
  const changes = new ChangedData(diagram)
  const gone = members.filter(({ drawing }) => drawing.deleted || !drawing.group)
  const written = new Set<Shape>()
  const placed: GraphicObjectBase[] = []
  for (const member of members) {
    if (gone.includes(member)) continue
    const { drawing, props, text } = member
    if (drawing instanceof Shape && keepText(changes, drawing, text)) written.add(drawing)
    if (props.spPr === drawing.props.spPr) continue
    if (!isResized && keepFrame(changes, member, relations)) placed.push(drawing)
    keepLook(changes, drawing.props.modelId, props.spPr, drawing.props.spPr)
  }
  changes.write()
  const removed = gone.length > 0 ? removeMembers(diagram, gone) : new Set<string>()
  const isChanged = isResized || removed.size > 0 || placed.length > 0
  // Another program may have arranged the diagram differently. Its shapes are then only removed, or resized with the
  // whole.
  const isOurs = isChanged && isDrawnAsLaidOut(drawn)
  if (isOurs && placed.length > 0) holdPlaces(diagram, placed)
  const isArranged = isOurs && arrange(diagram)
  if (!isArranged) hideShapesOf(part, removed)
  if (isChanged || written.size > 0) syncSmartArtFontSizes(diagram, written)
}

/** Stores a changed position, size, angle or flip. Returns whether there was any change. */
function keepFrame(changes: ChangedData, { drawing, props }: Member, relations: RelationMaps): boolean {
  const { modelId } = drawing.props
  const [before, after] = [props.spPr.xfrm, drawing.props.spPr.xfrm]
  const known = relations.points.get(modelId ?? '')?.prSet
  if (!known || before.isEqual(after)) return false
  changes.changeProps(modelId, next => keepPlace(next, known, before, after))
  return true
}

/** Stores changed text. Returns whether there was any change. */
function keepText(changes: ChangedData, shape: Shape, before: TextState): boolean {
  const after = textStateOf(shape)
  if (isSameText(before, after)) return false
  const isAligned = (paragraph: CParagraph): boolean => {
    const { pr } = before.get(paragraph) ?? paragraph
    return pr.Jc !== paragraph.pr.Jc
  }
  if ([...before].some(([paragraph, state]) => hasChosenSize(state, after.get(paragraph) ?? state))) {
    keepTextSize(changes, shape)
  }
  pushTextToPoints(changes, shape, { isFormatted: true, realigned: new Set([...after.keys()].filter(isAligned)) })
  return true
}

/**
 * Whether the user has chosen another font size for characters of a paragraph, or for the cursor before typing them.
 * Typing and pasting alone don't count, and neither does removing a size.
 */
function hasChosenSize(before: ParagraphState, { text, sizes }: ParagraphState): boolean {
  const isChosen = (size: number): boolean =>
    text === before.text || before.looks.some(({ FontSize }) => FontSize === size)
  return [...sizes].some(size => size !== undefined && !before.sizes.has(size) && isChosen(size))
}

/** Marks the font size as chosen by the user, so that no common size replaces it. */
function keepTextSize(changes: ChangedData, shape: Shape): void {
  for (const { modelId } of [...pointsShownBy(changes, shape), { modelId: shape.props.modelId }]) {
    changes.changeProps(modelId, props => (props.custT = true))
  }
}

const looks = ['fill', 'ln', 'effectLst', 'effectDag', 'geometry'] as const

function keepLook(
  changes: ChangedData,
  modelId: string | undefined,
  before: Readonly<CShapeProps>,
  after: Readonly<CShapeProps>,
): void {
  const changed = looks.filter(name => before[name] !== after[name])
  const point = changed.length > 0 ? changes.point(modelId) : undefined
  if (!point) return
  const spPr = point.spPr?.copy() ?? new CShapeProps()
  for (const name of changed) Object.assign(spPr, { [name]: after[name] })
  point.spPr = spPr
}

// Removed shapes

/**
 * Removes the points that deleted shapes have shown, and returns the ids of their presentation points. Lines and arrows
 * can't be deleted alone, so they are put back in their place.
 */
function removeMembers(diagram: CSmartArtDrawing, gone: readonly Member[]): ReadonlySet<string> {
  const ids = gone.flatMap(({ drawing }) => drawing.props.modelId ?? [])
  const { removedIds, keptIds } = removePoints(diagram, new Set(ids))
  for (const { drawing, group, index } of gone) {
    const { modelId } = drawing.props
    if (modelId === undefined || !keptIds.has(modelId)) continue
    addToGroup(group, drawing, Math.min(index, group.spTree.length))
    drawingFields.deleted.set(drawing, false)
  }
  return removedIds
}

/** Removes the shapes of removed presentation points, such as the caption of a deleted shape. */
function hideShapesOf(part: CShapeGroup, removed: ReadonlySet<string>): void {
  for (const drawing of [...part.spTree]) {
    if (drawing.props.modelId === undefined || !removed.has(drawing.props.modelId)) continue
    removeFromGroup(part, drawing)
    drawingFields.deleted.set(drawing, true)
  }
}
