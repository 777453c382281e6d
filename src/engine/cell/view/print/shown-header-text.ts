/**
 * Converts a section of a header to the text that the user edits and back. In that text, fields are codes such as
 * "&[Page]".
 */
import type { CellFont } from '../../format/cell-font'
import { DefaultStyles } from '../../format/style-cache'
import type { HeaderFooterPortion, HeaderFooterSection, PortionKind } from '../../model/page/header-footer-text'
import { type StyledRun, styledRun } from '../cell-editor/editor-runs'
import { fieldCode } from './header-footer-fields'

const fields: readonly PortionKind[] = [
  ...(['pageNumber', 'pageCount', 'date', 'time', 'picture', 'fileName', 'filePath', 'tabName'] as const),
]

/** Returns the text of a section. There is always at least one run, so that typed text has a font. */
export function runsOfSection({ portions }: HeaderFooterSection): readonly StyledRun[] {
  const runs = portions.map(({ kind, text, offset = 0, font }) =>
    styledRun(fieldCode(kind, text) + signed(offset), font.over(DefaultStyles.font).share()),
  )
  return runs.length > 0 ? runs : [styledRun('', DefaultStyles.font)]
}

function signed(offset: number): string {
  return offset === 0 ? '' : `${offset > 0 ? '+' : ''}${offset}`
}

export function sectionOfRuns(runs: readonly StyledRun[]): HeaderFooterSection {
  return {
    portions: runs.flatMap(({ text, font }) =>
      portionsOfText(text, font.copy().keepDifferences(DefaultStyles.font).share()),
    ),
  }
}

const noFont = DefaultStyles.font.copy().keepDifferences(DefaultStyles.font).share()

export function portionsOfText(text: string, font: Readonly<CellFont> = noFont): readonly HeaderFooterPortion[] {
  const portions: HeaderFooterPortion[] = []
  const codes = fields.map(kind => ({ kind, code: fieldCode(kind) }))
  let plain = ''
  const endText = (): void => {
    plain.split(/(\r?\n)/).forEach((part, index) => {
      if (index % 2 === 1) portions.push({ kind: 'lineBreak', font })
      else if (part !== '') portions.push({ kind: 'text', text: part, font })
    })
    plain = ''
  }
  for (let at = 0; at < text.length;) {
    const field = codes.find(({ code }) => text.startsWith(code, at))
    if (!field) {
      plain += text[at++]
      continue
    }
    endText()
    at += field.code.length
    // A signed number directly after the page number is added to it, as in files.
    const [offset] = (field.kind === 'pageNumber' && /^[+-]\d{1,9}/.exec(text.slice(at))) || []
    at += offset?.length ?? 0
    portions.push({ kind: field.kind, font, ...(offset ? { offset: Number(offset) } : {}) })
  }
  endText()
  return portions
}
