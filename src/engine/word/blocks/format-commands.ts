import { BulletType } from '../../common/base/constants/drawing-codes'
import type { ChangeRequest } from '../../common/base/records/field-record'
import { CBullet, CBulletType } from '../../common/drawing/format/bullets'
import { isParagraph, paragraphEdges } from '../text/layout/paragraph-spacing'
import { compiledProps, surroundingsOf, unscaledProps } from '../text/paragraph/compiled-props'
import type { CParagraph } from '../text/paragraph/paragraph'
import { startsList, stepIndent } from '../text/paragraph/paragraph-indents'
import { clearRunProps, stepSelectionFontSize } from '../text/paragraph/paragraph-run-props'
import { isEndMarkSelected } from '../text/cursor/paragraph-selection'
import {
  setBullet,
  setJc,
  setOutlineLevel,
  setParagraphIndent as setIndent,
  setShd,
  setSpacing,
  setTabs,
} from '../text/paragraph/paragraph-setters'
import { clearParagraphFormatting, setFromRecord, setParagraphStyle } from '../text/paragraph/paragraph-style'
import { canChangeShapeTextLevel, changeShapeTextLevel } from '../text/paragraph/shape-text-levels'
import { nextFontSizes } from '../text/run/run-formatting'
import type { CParagraphIndent, CParagraphSpacing } from '../text/props/indent-spacing'
import type { CParagraphProps, Jc } from '../text/props/paragraph-props'
import type { RunPropsRequest } from '../text/props/run-props'
import type { CShading } from '../text/props/shading-border-measure'
import { findTabStop, type CTabStop, type CTabStops } from '../text/props/tab-stops'
import { CTextPrItem } from '../text/run/text-pr-item'
import type { CBlockContainer } from './block-container'
import {
  applyingToAll,
  isSelectionUse,
  targetElements,
  selectedDrawings,
  selectedMarkers,
  singleElement,
  visitTargets,
} from './container-selection'
import { addToParagraph } from './container-typing'
import { getSelectionTextProps } from './property-queries'

function isListSelected(container: CBlockContainer): boolean {
  return selectedMarkers(container) !== undefined
}

/**
 * Removes the formatting of paragraphs and text, except for that of their style. Applies to the selected text, or to
 * the whole paragraph with the cursor. Selected list markers keep their formatting.
 */
export function clearFormatting(container: CBlockContainer, { ofParagraphs = true, ofText = true } = {}): void {
  if (isListSelected(container)) return
  visitTargets(container, paragraph => {
    if (ofParagraphs) clearParagraphFormatting(paragraph)
    if (!ofText) return
    if (paragraph.selection.isUsed) clearRunProps(paragraph)
    else applyingToAll(paragraph, clearRunProps)
  })
}

export function setParagraphAlignment(container: CBlockContainer, alignment: Jc): void {
  visitTargets(container, paragraph => setJc(paragraph, alignment))
}

/**
 * Visits the paragraphs whose indents a command changes. Without a selection, these are all paragraphs in the same box
 * as the current one.
 */
function visitIndented(container: CBlockContainer, visit: (paragraph: CParagraph) => void): void {
  const isSelected = container.applyToAll || isSelectionUse(container)
  visitTargets(container, paragraph => (isSelected ? [paragraph] : boxAround(paragraph)).forEach(visit))
}

export function setParagraphIndent(
  container: CBlockContainer,
  indent: ChangeRequest<typeof CParagraphIndent.rows>,
): void {
  visitIndented(container, paragraph => setIndent(paragraph, indent))
}

/** Sets the left indent of paragraphs, in mm. The first line of each one stays where it is. */
export function setHangingIndent(container: CBlockContainer, left: number): void {
  visitIndented(container, paragraph => {
    const { Left = 0, FirstLine = 0 } = unscaledProps(paragraph).ParaPr.Ind
    setIndent(paragraph, { Left: left, FirstLine: Left + FirstLine - left })
  })
}

/** Returns the paragraphs that share their borders with this one, and are drawn as one box. */
function boxAround(paragraph: CParagraph): readonly CParagraph[] {
  const { Brd: borders } = compiledProps(paragraph).ParaPr
  const box = [paragraph]
  if (![borders.Top, borders.Bottom, borders.Left, borders.Right].some(border => border?.hasLine)) return box
  for (let [first] = box; first && paragraphEdges(first).isJoinedAbove && isParagraph(first.previous); [first] = box) {
    box.unshift(first.previous)
  }
  for (let last = box.at(-1); last && paragraphEdges(last).isJoinedBelow && isParagraph(last.next); last = box.at(-1)) {
    box.push(last.next)
  }
  return box
}

export function setParagraphSpacing(container: CBlockContainer, spacing: Readonly<CParagraphSpacing>): void {
  visitTargets(container, paragraph => setSpacing(paragraph, spacing))
}

export function setParagraphTabs(container: CBlockContainer, tabs: CTabStops | undefined): void {
  visitTargets(container, paragraph => setTabs(paragraph, tabs))
}

/**
 * Replaces the tab stop at a position, in mm, in all paragraphs. If `position` is undefined, the new one is only added,
 * and if `stop` is, the old one is only removed. Other tab stops stay, also those that only some of the paragraphs
 * have.
 */
export function changeParagraphTab(
  container: CBlockContainer,
  position: number | undefined,
  stop: Readonly<CTabStop> | undefined,
): void {
  visitTargets(container, paragraph => {
    const { Tabs: stops = [] } = unscaledProps(paragraph).ParaPr
    const replaced = [position, stop?.Pos].map(
      stopPosition => stopPosition !== undefined && findTabStop(stops, stopPosition),
    )
    setTabs(paragraph, [...stops.filter(tabStop => !replaced.includes(tabStop)), ...(stop ? [stop] : [])])
  })
}

/** Shades paragraphs. In some documents, shading a part of a paragraph shades its text instead. */
export function setParagraphShading(container: CBlockContainer, shading: Readonly<CShading> | undefined): void {
  const { document, selection, applyToAll } = container
  const only = singleElement(container)
  const isPart = selection.isUsed && !applyToAll && !isListSelected(container) && !selectedDrawings(container)
  if (document?.shadesText && isPart && isParagraph(only) && !isEndMarkSelected(only)) {
    addToParagraph(container, new CTextPrItem({ Shd: shading ?? null }))
    return
  }
  visitTargets(container, paragraph => setShd(paragraph, shading, true))
}

/**
 * Sets the style with the given name. If there is none, the paragraphs lose their style. Outline levels of their own are
 * removed, so that the style decides whether they are in a table of contents.
 */
export function setParagraphStyleByName(container: CBlockContainer, name: string): void {
  visitTargets(container, paragraph => {
    setParagraphStyle(paragraph, surroundingsOf(paragraph).styles.findIdByName(name) ?? null)
    setOutlineLevel(paragraph, undefined)
  })
}

/** Changes the font size by one step. If list markers are selected, the size applies to them. */
export function changeFontSize(container: CBlockContainer, increase: boolean): void {
  if (isListSelected(container)) {
    addToParagraph(container, new CTextPrItem(nextFontSizes(getSelectionTextProps(container) ?? {}, increase)))
    return
  }
  visitTargets(container, paragraph => stepSelectionFontSize(paragraph, increase))
}

/** Changes the indent or level by one step. If list markers are selected, only the item that was touched changes. */
export function changeIndentLevel(container: CBlockContainer, increase: boolean): void {
  const markers = selectedMarkers(container)
  if (markers) {
    changeLevel(markers.current, increase)
    return
  }
  const drawings = selectedDrawings(container)
  const holding = drawings?.isEditingText() === false ? drawings.getHoldingParagraph() : undefined
  if (holding) {
    changeLevel(holding, increase)
    return
  }
  const paragraphs = new Map<CParagraph, boolean>()
  visitTargets(container, paragraph => void paragraphs.set(paragraph, startsList(paragraph)))
  for (const [paragraph, isFirst] of paragraphs) changeLevel(paragraph, increase, isFirst)
}

function changeLevel(paragraph: CParagraph, increase: boolean, isFirst?: boolean): void {
  if (!surroundingsOf(paragraph).shape) stepIndent(paragraph, increase ? 'increase' : 'decrease', isFirst)
  else if (canChangeShapeTextLevel(paragraph, increase)) changeShapeTextLevel(paragraph, increase)
}

/** Formatting that was copied from another text. */
export interface CopiedFormatting {
  readonly TextPr?: RunPropsRequest
  readonly ParaPr?: Readonly<CParagraphProps>
}

export function applyCopiedFormatting(container: CBlockContainer, copied: CopiedFormatting): void {
  if (isListSelected(container)) return
  visitTargets(container, paragraph => setFromRecord(paragraph, copied))
}

/**
 * Sets the bullet or numbering of text in shapes. The following paragraphs that were numbered in the same way continue
 * the new numbers.
 */
export function setParagraphBullet(container: CBlockContainer, bullet: Readonly<CBullet>): void {
  const last = targetElements(container).findLast(isParagraph)
  const before = last && compiledProps(last).ParaPr.Bullet
  visitTargets(container, paragraph => setBullet(paragraph, bullet))
  if (!last || !before?.hasBullet || bullet.bulletType.type !== BulletType.number) return
  const { Lvl: level = 0 } = last.pr
  const { startAt } = bullet.bulletType
  for (let next = last.next; isParagraph(next); next = next.next) {
    const { Lvl: nextLevel = 0 } = next.pr
    if (nextLevel > level) continue
    if (nextLevel < level || !isSameKind(compiledProps(next).ParaPr.Bullet, before)) break
    setStart(next, startAt)
  }
}

/** Sets the start number of a paragraph. Paragraphs with the same start number continue each other's numbers. */
function setStart(paragraph: CParagraph, startAt: number | undefined): void {
  const { Bullet: currentBullet } = paragraph.pr
  const bulletType = currentBullet?.bulletType.copy() ?? new CBulletType()
  bulletType.startAt = startAt
  const bullet = currentBullet?.copy() ?? new CBullet()
  bullet.bulletType = bulletType
  setBullet(paragraph, bullet)
}

function isSameKind(a: Readonly<CBullet> | undefined, b: Readonly<CBullet>): boolean {
  return a?.bulletType.type === b.bulletType.type && a?.bulletType.autoNum === b.bulletType.autoNum
}
