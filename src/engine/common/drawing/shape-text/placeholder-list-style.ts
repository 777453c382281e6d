import { CParagraphProps, type Jc } from '../../../word/text/props/paragraph-props'
import type { CParagraphIndent, CParagraphSpacing } from '../../../word/text/props/indent-spacing'
import { levelIndexes } from '../../../word/text/props/levels'
import type { CRunProps } from '../../../word/text/props/run-props'
import { CTextListStyle } from '../../../word/text/styles/text-list-style'
import type { CBullet } from '../format/bullets'
import type { Shape } from '../objects/shape'
import { textBodyFields } from './shape-text-body'
import { getTextSurroundings } from './shape-text-styles'

/** A command about paragraphs, as far as it can also be said about a level of text. */
type LevelCommand =
  | { readonly bullet: Readonly<CBullet> }
  | { readonly indent: Readonly<CParagraphIndent> }
  | { readonly spacing: Readonly<CParagraphSpacing> }
  | { readonly alignment: Jc }
  | { readonly textProps: Readonly<CRunProps> }
  | { readonly increaseFontSize: boolean }
  | { readonly clears: true }

/**
 * In a placeholder of a layout or a master, formatting is meant for the text of all slides: it goes into the list style.
 * Answers false where the command is about the paragraphs themselves.
 */
export function applyToPlaceholderListStyle(shape: Shape, command: LevelCommand, onlyUsedLevels = false): boolean {
  const { textBody: body, textContent: text, parent, props } = shape
  const kind = parent?.drawingParentKind
  if (!props.nonVisual.nvPr.ph || (kind !== 'layout' && kind !== 'master') || !body || !text) return false
  if ('clears' in command && kind === 'master') return true

  const style = body.props.lstStyle?.copy() ?? new CTextListStyle()
  const used = new Set(shape.getParagraphs().map(({ pr }) => pr.Lvl ?? 0))
  for (const level of levelIndexes) {
    if (onlyUsedLevels && !used.has(level)) continue
    if ('increaseFontSize' in command) {
      const compiled = getTextSurroundings(shape).paragraph(new CParagraphProps({ Lvl: level }).share()).TextPr
      style.changeLevelFontSize(level, command.increaseFontSize, compiled)
    } else style.applyToLevel(level, levelProps(command))
  }
  textBodyFields.lstStyle.set(body, style)
  return true
}

function levelProps(command: Exclude<LevelCommand, { readonly increaseFontSize: boolean }>): CParagraphProps {
  if ('bullet' in command) return new CParagraphProps({ Bullet: command.bullet })
  if ('indent' in command) return new CParagraphProps({ Ind: command.indent })
  if ('spacing' in command) return new CParagraphProps({ Spacing: command.spacing })
  if ('alignment' in command) return new CParagraphProps({ Jc: command.alignment })
  return new CParagraphProps('textProps' in command ? { DefaultRunPr: command.textProps } : {})
}
