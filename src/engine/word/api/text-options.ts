import { isRecord } from '../../common/scripting/script-values'
import type { ParagraphTextOptions } from '../text/paragraph/paragraph-text'
import { textOr } from './api-object'

/** How scripts say what stands in a text for what is no character. What they leave out is as the document has it. */
export function textOptionsOf(options: unknown): ParagraphTextOptions {
  const given = isRecord(options) ? options : {}
  const text = (name: string): string | undefined => (typeof given[name] === 'string' ? given[name] : undefined)
  const separators = {
    paragraphSeparator: text('ParaSeparator'),
    cellSeparator: text('TableCellSeparator'),
    rowSeparator: text('TableRowSeparator'),
    tabText: text('TabSymbol'),
  }
  return {
    lineBreakText: textOr(given['NewLineSeparator'], '\r'),
    includeNumbering: given['Numbering'] !== false,
    Math: given['Math'] !== false,
    withoutRemoved: true,
    ...Object.fromEntries(Object.entries(separators).filter(([, value]) => value !== undefined)),
  }
}
