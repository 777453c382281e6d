import type { BlockElement } from '../text/block-element'
import { isParagraph } from '../text/layout/paragraph-spacing'
import {
  compiledProps,
  surroundingsOf,
  unscaledMarkProps,
  unscaledProps,
  unscaledRunProps,
  unscaledTextProps,
} from '../text/paragraph/compiled-props'
import { updateInterfaceState as updateLinks } from '../text/paragraph/interface-items'
import { propsForTyping } from '../text/paragraph/neighbour-props'
import type { CParagraph } from '../text/paragraph/paragraph'
import { runsOf } from '../text/paragraph/paragraph-content'
import { getDirectRunProps } from '../text/paragraph/paragraph-run-props'
import { getListMarkerTextPr } from '../text/paragraph/paragraph-text'
import { getContentPos } from '../text/cursor/paragraph-selection'
import { selectionEnds } from '../text/cursor/cursor-moves'
import { getMisspelledWordAt } from '../text/paragraph/spelling-pass'
import { elementBefore, placeAt, typingPlace } from '../text/cursor/text-walk'
import { CParagraphProps } from '../text/props/paragraph-props'
import type { CRunProps } from '../text/props/run-props'
import { textInterface, type TextInterface } from '../text/text-interface'
import { targetsWholeCells } from '../tables/selected-cells'
import { Table } from '../tables/table'
import type { CBlockContainer } from './block-container'
import { getCurrentParagraph } from './container-cursor'
import { shownLook } from './shown-look'
import { editedText, selectedMarkers, visitTargets, withTargets } from './container-selection'

/** Returns the paragraphs that a formatting command applies to. */
function targetParagraphs(container: CBlockContainer): readonly CParagraph[] {
  const found: CParagraph[] = []
  visitTargets(container, paragraph => found.push(paragraph))
  return found
}

/**
 * Returns the formatting at the cursor, or what all selected text has in common; properties that differ are undefined.
 * If list markers are selected, it is their formatting.
 */
export function getSelectionTextProps(container: CBlockContainer, { skipsTheme = false } = {}): CRunProps | undefined {
  const [first, ...others] = getSelectedLooks(container)
  if (!first) return undefined
  const common = others.reduce<CRunProps>((props, other) => props.intersect(other), first.copy())
  const paragraph = getCurrentParagraph(container)
  if (!skipsTheme && paragraph) common.resolveThemeFonts(surroundingsOf(paragraph).theme.props.fontScheme)
  return common
}

/** Returns every different formatting that occurs in the selected text, or the one at the cursor. */
export function getSelectedLooks(container: CBlockContainer): ReadonlySet<Readonly<CRunProps>> {
  const markers = selectedMarkers(container)
  const records = new Set<Readonly<CRunProps>>()
  if (markers) records.add(getListMarkerTextPr(markers.current))
  else visitTargets(container, paragraph => collectTextProps(paragraph, records))
  // Only paragraph marks are selected.
  if (records.size === 0) visitTargets(container, paragraph => records.add(unscaledMarkProps(paragraph)))
  return records
}

/**
 * Adds the formatting of the paragraph's selected text, or the one at its cursor, to `records`. Runs with the same
 * formatting share one record.
 */
function collectTextProps(paragraph: CParagraph, records: Set<Readonly<CRunProps>>): void {
  const { applyToAll, selection } = paragraph
  if (!applyToAll && !selection.isUsed) {
    const place = typingPlace(paragraph)
    if (!place || place.run.holdsEndMark()) records.add(unscaledMarkProps(paragraph))
    else {
      const { run, position } = place
      const props = propsForTyping(place)
      const look = props === run.pr ? unscaledRunProps(run) : unscaledTextProps(paragraph, props)
      // After a change of formatting, the cursor is in an empty run.
      const before = run.isEmpty() ? elementBefore(place) : undefined
      records.add(shownLook(look, before?.run ?? run, before?.position ?? Math.max(position - 1, 0)))
    }
    return
  }
  let isFound = false
  for (const run of runsOf(paragraph)) {
    if (run.isEmpty({ endMark: true }) || (!applyToAll && run.isSelectionEmpty())) continue
    records.add(shownLook(unscaledRunProps(run), run, run.getSelectedRange(applyToAll)[0]))
    isFound = true
  }
  if (!isFound && paragraph.isEmpty()) records.add(unscaledMarkProps(paragraph))
}

/**
 * Returns the formatting set on the text itself, without styles, at the cursor or the start of the selection. If list
 * markers are selected, it is that of the list level.
 */
export function getDirectTextProps(container: CBlockContainer): CRunProps | undefined {
  const markers = selectedMarkers(container)
  if (markers) return levelOf(markers.current)?.TextPr.copy()
  const paragraph = targetParagraphs(container)[0]
  return paragraph && getDirectRunProps(paragraph)
}

/**
 * Returns the properties set on the paragraph itself, without styles. If list markers are selected, they are those of
 * the list level.
 */
export function getDirectParagraphProps(container: CBlockContainer): CParagraphProps | undefined {
  const markers = selectedMarkers(container)
  if (markers) return levelOf(markers.current)?.ParaPr.copy()
  return targetParagraphs(container)[0]?.pr.copy()
}

function levelOf(paragraph: CParagraph) {
  const reference = paragraph.numPr
  return surroundingsOf(paragraph)
    .numbering?.findList(reference)
    ?.getLevel(reference?.Lvl ?? 0)
}

/**
 * Returns the properties that all selected paragraphs have in common; those that differ are undefined. Unset properties
 * count with their default values. Indents are always those of the first paragraph.
 */
export function getSelectionParagraphProps(container: CBlockContainer): CParagraphProps | undefined {
  const records = new Set(targetParagraphs(container).map(paragraph => unscaledProps(paragraph).ParaPr))
  const [first, ...others] = Array.from(records, props => new CParagraphProps().setDefaults().merge(props))
  const common = first && others.reduce((props, other) => props.intersect(other), first.copy())
  if (common) common.Ind = first.Ind
  return common
}

/** Reports the formatting, table, link and misspelled word at the cursor to the app's screens. */
export function updateInterfaceState(container: CBlockContainer): void {
  if (!textInterface) return
  const ofParagraph = getSelectionParagraphProps(container)
  const ofText = getSelectionTextProps(container)
  if (ofParagraph) textInterface.onParagraphProps(ofParagraph)
  if (ofText) textInterface.onTextProps(ofText)
  const table = getTableAtCursor(container)
  if (table?.getTableProps) textInterface.onTableProps(table.getTableProps())
  const paragraph = getCurrentParagraph(container)
  const screens = textInterface
  if (paragraph) withTargets(container, () => reportItems(paragraph, screens))
  textInterface.onPlaceChanged()
}

/** Reports the links and the misspelled word at the cursor or in the selection. */
function reportItems(paragraph: CParagraph, screens: TextInterface): void {
  updateLinks(paragraph, screens)
  const { applyToAll, selection } = paragraph
  const position = applyToAll || selection.isUsed ? selectionEnds(paragraph)[0] : getContentPos(paragraph)
  const place = placeAt(paragraph, position)
  const word = place && getMisspelledWordAt(paragraph, place)
  if (word) screens.onSpelling(word.text, word.suggestions)
}

/**
 * Returns the table with the cursor or the selected cells, or undefined. If tables are nested, returns the innermost
 * one.
 */
export function getTableAtCursor(container: CBlockContainer): BlockElement | undefined {
  const text = editedText(container)
  if (!text) return undefined
  const { content, cursor, selection } = text
  const element = content[selection.isUsed ? selection.start : cursor.index]
  if (!element || isParagraph(element) || (selection.isUsed && selection.start !== selection.end)) return undefined
  if (element instanceof Table) {
    const { currentCell } = element
    return (!targetsWholeCells(element) && currentCell && getTableAtCursor(currentCell.content)) || element
  }
  const inner = element.getContainers().find(text => text === element.getCurrentContainer())
  return inner && getTableAtCursor(inner)
}

/**
 * Shows the box of the current paragraph in the rulers. Nothing changes if text is selected, unless all of it is in one
 * frame.
 */
export function updateRulersState(container: CBlockContainer): void {
  const { viewPort } = container
  const paragraphs = targetParagraphs(container)
  const [first] = paragraphs
  if (!viewPort || !first) return
  const frame = compiledProps(first).ParaPr.FramePr
  const isFrame =
    frame !== undefined && paragraphs.every(paragraph => compiledProps(paragraph).ParaPr.FramePr?.isEqual(frame))
  if (container.selection.isUsed && !isFrame) return
  const { x: left, y: top, xLimit: right, yLimit: bottom } = first.placement
  viewPort.setRulerParagraph?.({ left, top, right, bottom, isFrame })
}
