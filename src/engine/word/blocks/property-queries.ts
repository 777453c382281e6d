import type { BlockElement } from '../text/block-element'
import { isParagraph } from '../text/layout/paragraph-spacing'
import {
  compiledProps,
  surroundingsOf,
  unscaledMarkProps,
  unscaledProps,
  unscaledRunProps,
} from '../text/paragraph/compiled-props'
import { updateInterfaceState as updateLinks } from '../text/paragraph/interface-items'
import type { CParagraph } from '../text/paragraph/paragraph'
import { runsOf } from '../text/paragraph/paragraph-content'
import { getDirectRunProps } from '../text/paragraph/paragraph-run-props'
import { getListMarkerTextPr } from '../text/paragraph/paragraph-text'
import { getContentPos } from '../text/cursor/paragraph-selection'
import { getMisspelledWordAt } from '../text/paragraph/spelling-pass'
import { placeAt, typingPlace } from '../text/cursor/text-walk'
import type { CParagraphProps } from '../text/props/paragraph-props'
import type { CRunProps } from '../text/props/run-props'
import { textInterface } from '../text/text-interface'
import type { CBlockContainer } from './block-container'
import { getCurrentParagraph } from './container-cursor'
import { selectedMarkers, visitMeant } from './container-selection'

/** The paragraphs that a command is about. */
function meantParagraphs(container: CBlockContainer): readonly CParagraph[] {
  const found: CParagraph[] = []
  visitMeant(container, paragraph => found.push(paragraph))
  return found
}

/** What all of the selected text looks like; where it differs, nothing is said. Of a selected list, the markers. */
export function getSelectionTextProps(container: CBlockContainer, { skipsTheme = false } = {}): CRunProps | undefined {
  const [first, ...others] = getSelectedLooks(container)
  if (!first) return undefined
  const common = others.reduce<CRunProps>((props, other) => props.intersect(other), first.copy())
  const paragraph = getCurrentParagraph(container)
  if (!skipsTheme && paragraph) common.resolveThemeFonts(surroundingsOf(paragraph).theme.props.fontScheme)
  return common
}

/** Each kind of formatting that the selected text has. */
export function getSelectedLooks(container: CBlockContainer): ReadonlySet<Readonly<CRunProps>> {
  const markers = selectedMarkers(container)
  const records = new Set<Readonly<CRunProps>>()
  if (markers) records.add(getListMarkerTextPr(markers.current))
  else visitMeant(container, paragraph => collectTextProps(paragraph, records))
  // Nothing but marks of paragraphs is selected.
  if (records.size === 0) visitMeant(container, paragraph => records.add(unscaledMarkProps(paragraph)))
  return records
}

/** Runs with the same formatting share a record. */
function collectTextProps(paragraph: CParagraph, records: Set<Readonly<CRunProps>>): void {
  const { applyToAll, selection } = paragraph
  if (!applyToAll && !selection.isUsed) {
    const place = typingPlace(paragraph)
    records.add(place && !place.run.holdsEndMark() ? unscaledRunProps(place.run) : unscaledMarkProps(paragraph))
    return
  }
  let isFound = false
  for (const run of runsOf(paragraph)) {
    if (run.isEmpty({ endMark: true }) || (!applyToAll && run.isSelectionEmpty())) continue
    records.add(unscaledRunProps(run))
    isFound = true
  }
  if (!isFound && paragraph.isEmpty()) records.add(unscaledMarkProps(paragraph))
}

/** The formatting that the text has itself, where the selection begins or the cursor stands. */
export function getDirectTextProps(container: CBlockContainer): CRunProps | undefined {
  const markers = selectedMarkers(container)
  if (markers) return levelOf(markers.current)?.TextPr.copy()
  const paragraph = meantParagraphs(container)[0]
  return paragraph && getDirectRunProps(paragraph)
}

/** The same for the paragraph; of a selected list, that of its level. */
export function getDirectParagraphProps(container: CBlockContainer): CParagraphProps | undefined {
  const markers = selectedMarkers(container)
  if (markers) return levelOf(markers.current)?.ParaPr.copy()
  return meantParagraphs(container)[0]?.pr.copy()
}

function levelOf(paragraph: CParagraph) {
  const reference = paragraph.numPr
  return surroundingsOf(paragraph)
    .numbering?.findList(reference)
    ?.getLevel(reference?.Lvl ?? 0)
}

/** What holds for all selected paragraphs; where they differ, nothing is said, but of indents those of the first one. */
export function getSelectionParagraphProps(container: CBlockContainer): CParagraphProps | undefined {
  const records = new Set(meantParagraphs(container).map(paragraph => unscaledProps(paragraph).ParaPr))
  const [first, ...others] = records
  const common = first && others.reduce<CParagraphProps>((props, other) => props.intersect(other), first.copy())
  if (common) common.Ind = first.Ind
  return common
}

/** Tells the screens what stands at the cursor. */
export function updateInterfaceState(container: CBlockContainer): void {
  if (!textInterface) return
  const ofParagraph = getSelectionParagraphProps(container)
  const ofText = getSelectionTextProps(container)
  if (ofParagraph) textInterface.onParagraphProps(ofParagraph)
  if (ofText) textInterface.onTextProps(ofText)
  const table = getTableAtCursor(container)
  if (table?.getTableProps) textInterface.onTableProps(table.getTableProps())
  const paragraph = getCurrentParagraph(container)
  if (paragraph) {
    updateLinks(paragraph, textInterface)
    const place = placeAt(paragraph, getContentPos(paragraph, paragraph.selection.isUsed ? 'selectionStart' : 'cursor'))
    const word = place && getMisspelledWordAt(paragraph, place)
    if (word) textInterface.onSpelling(word.text, word.suggestions)
  }
  textInterface.onPlaceChanged()
}

/** The innermost table with the cursor. */
export function getTableAtCursor(container: CBlockContainer): BlockElement | undefined {
  const { content, cursor, selection } = container
  const element = content[selection.isUsed ? selection.start : cursor.index]
  if (!element || isParagraph(element) || (selection.isUsed && selection.start !== selection.end)) return undefined
  const inner = element.getContainers().find(held => held === element.getCurrentContainer())
  return element.getTableProps ? element : inner && getTableAtCursor(inner)
}

/** Shows the box of the current paragraph in the rulers. Several selected ones have none, unless they stand in one frame. */
export function updateRulersState(container: CBlockContainer): void {
  const { viewPort } = container
  const paragraphs = meantParagraphs(container)
  const [first] = paragraphs
  if (!viewPort || !first) return
  const frame = compiledProps(first).ParaPr.FramePr
  const isFrame = frame !== undefined && paragraphs.every(held => compiledProps(held).ParaPr.FramePr?.isEqual(frame))
  if (container.selection.isUsed && !isFrame) return
  const { x: left, y: top, xLimit: right, yLimit: bottom } = first.placement
  viewPort.setRulerParagraph({ left, top, right, bottom, isFrame })
}
