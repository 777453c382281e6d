import { isRecord } from '../../common/scripting/script-values'
import type { ParagraphTextOptions } from '../text/paragraph/paragraph-text'
import { textOr } from './api-object'

/**
 * Returns the options with which a script reads text, such as the separator between paragraphs. Missing ones have their
 * usual values.
 */
export function textOptionsOf(options: unknown): ParagraphTextOptions {
  const values = isRecord(options) ? options : {}
  const text = (name: string): string | undefined => (typeof values[name] === 'string' ? values[name] : undefined)
  const separators = {
    paragraphSeparator: text('ParaSeparator'),
    cellSeparator: text('TableCellSeparator'),
    rowSeparator: text('TableRowSeparator'),
    tabText: text('TabSymbol'),
  }
  return {
    lineBreakText: textOr(values['NewLineSeparator'], '\r'),
    includeNumbering: values['Numbering'] !== false,
    Math: values['Math'] !== false,
    ...Object.fromEntries(Object.entries(separators).filter(([, value]) => value !== undefined)),
  }
}
