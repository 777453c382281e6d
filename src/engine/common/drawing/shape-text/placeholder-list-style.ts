import type { CBlockContainer } from '../../../word/blocks/block-container'
import { applyingToAll, targetElements } from '../../../word/blocks/container-selection'
import { createTextRun } from '../../../word/text/fields/field-result'
import { isParagraph } from '../../../word/text/layout/paragraph-spacing'
import { CParagraph } from '../../../word/text/paragraph/paragraph'
import { levelIndexes } from '../../../word/text/props/levels'
import { CParagraphProps } from '../../../word/text/props/paragraph-props'
import { CTextListStyle } from '../../../word/text/styles/text-list-style'
import { runWithoutHistory } from '../../base/history/run-without-history'
import { objectRegistry } from '../../base/object-registry'
import type { GraphicObjectBase } from '../objects/graphic-object-base'
import { Shape } from '../objects/shape/shape'
import { createShapeText } from '../objects/shape/shape-copy'
import { type CShapeTextBody, textBodyFields } from './shape-text-body'

/** Function that changes the formatting of the selected part of a text. */
export type FormatChange = (text: CBlockContainer) => void

/**
 * Returns the text body of a placeholder on a layout or master, from which placeholders on slides inherit their text
 * formatting. Returns undefined for other drawings.
 */
export function bodyOfPattern(drawing: GraphicObjectBase): CShapeTextBody | undefined {
  const kind = drawing.parent?.drawingParentKind
  const isPattern = (kind === 'layout' || kind === 'master') && drawing.props.nonVisual.nvPr.ph !== undefined
  return isPattern && drawing instanceof Shape ? drawing.textBody : undefined
}

/**
 * Applies formatting to the list style of a placeholder on a layout or master, so that it affects the text of all
 * slides that inherit from it. It changes the levels of the selected paragraphs, or all levels if the whole text is
 * selected. Returns false for other drawings, whose text must be formatted itself.
 */
export function applyToPlaceholderListStyle(drawing: GraphicObjectBase, change: FormatChange): boolean {
  return changeLevels(drawing, (level, before, body) => formatLevel(level, before, body, change))
}

/**
 * Removes formatting from the list style of a placeholder on a layout, so that it follows its master again. On a master
 * nothing changes, because there is nothing to inherit from. Returns false for other drawings.
 */
export function clearPlaceholderListStyle(drawing: GraphicObjectBase): boolean {
  const isOnMaster = drawing.parent?.drawingParentKind === 'master'
  return changeLevels(drawing, (_level, before) => (isOnMaster ? before : undefined))
}

type LevelProps = Readonly<CParagraphProps> | undefined

function changeLevels(
  drawing: GraphicObjectBase,
  change: (level: number, before: LevelProps, body: CShapeTextBody) => LevelProps,
): boolean {
  const body = bodyOfPattern(drawing)
  if (!body) return false
  const style = body.props.lstStyle?.copy() ?? new CTextListStyle()
  for (const level of levelsIn(body.content)) style.setLevel(level, change(level, style.getLevel(level), body))
  textBodyFields.lstStyle.set(body, style)
  return true
}

function levelsIn(text: CBlockContainer | undefined): Iterable<number> {
  if (!text || text.applyToAll) return levelIndexes
  return new Set(targetElements(text).flatMap(element => (isParagraph(element) ? (element.pr.Lvl ?? 0) : [])))
}

/** Returns the properties of a level after the change, which is tried out on a temporary paragraph. */
function formatLevel(level: number, before: LevelProps, body: CShapeTextBody, change: FormatChange): LevelProps {
  return objectRegistry.withoutRegistration(() =>
    runWithoutHistory(() => {
      const levelProps = before?.copy() ?? new CParagraphProps()
      const run = createTextRun('a', levelProps.DefaultRunPr)
      levelProps.Lvl = level
      levelProps.DefaultRunPr = undefined
      const text = createShapeText(container => {
        const paragraph = new CParagraph(container, { isInDocument: false })
        paragraph.pr = levelProps.share()
        paragraph.fill([run])
        return [paragraph]
      })
      text.owner = body
      applyingToAll(text, change)
      const [paragraph] = text.content
      const props = isParagraph(paragraph) ? paragraph.pr.copy() : new CParagraphProps()
      props.Lvl = undefined
      props.DefaultRunPr = run.pr
      return props
    }),
  )
}
