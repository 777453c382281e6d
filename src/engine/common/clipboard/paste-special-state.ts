/** Ways to paste copied cells, with the parts that each of them takes. */
const kinds = {
  pasteAll: {},
  /** Offered for text that is pasted into shapes. */
  withSourceFormatting: {},
  formulasOnly: { only: ['val', 'formula'] },
  formulasWithNumberFormats: { only: ['val', 'numFormat', 'formula'] },
  allButBorders: { without: ['borders'] },
  allWithColumnWidths: { also: ['width'] },
  valuesOnly: { only: ['val'] },
  valuesWithNumberFormats: { only: ['val', 'numFormat'] },
  valuesWithFormatting: { without: ['tables', 'formula'] },
  formattingOnly: { without: ['tables', 'val', 'formula'] },
  transposed: { also: ['transpose'] },
  link: { only: [] },
  textOnly: { only: ['val'] },
  extraPartOnly: { only: ['extraPart'] },
  columnWidthsOnly: { only: ['width'] },
} as const satisfies Readonly<Record<string, KindRule>>

interface KindRule {
  readonly only?: readonly PastePart[]
  readonly without?: readonly PastePart[]
  readonly also?: readonly PastePart[]
}

export type PasteSpecialKind = keyof typeof kinds

export function isPasteSpecialKind(name: string): name is PasteSpecialKind {
  return Object.hasOwn(kinds, name)
}

const plainParts = ['val', 'formula', 'numFormat', 'borders', 'tables', 'images', 'format', 'extraPart'] as const
const parts = [...plainParts, 'width', 'transpose'] as const
type PastePart = (typeof parts)[number]

/** The parts of copied cells that a paste takes. */
export class PasteSpecialState implements Readonly<Record<PastePart, boolean>> {
  /** The way to paste that the user has chosen, or undefined if there is none yet. */
  kind: PasteSpecialKind | undefined = undefined
  val = true
  /** Whether formulas are pasted, instead of their results. */
  formula = true
  numFormat = true
  borders = true
  tables = true
  images = true
  /** Whether cell formatting is pasted, and in shapes the formatting of the text. */
  format = true
  /** Whether cell comments are pasted. */
  extraPart = true
  /** Whether column widths are pasted. */
  width = false
  transpose = false

  /** Selects the parts that `kind` takes. `isFromText`: whether the last pasted content came from a text document. */
  selectKind(kind: PasteSpecialKind | undefined, isFromText = false): void {
    const { only, without = [], also = [] }: KindRule = kinds[kind ?? 'pasteAll']
    this.kind = kind
    const pastedParts = new Set<PastePart>([...(only ?? plainParts), ...also])
    for (const part of without) pastedParts.delete(part)
    if (kind === 'textOnly' && isFromText) pastedParts.add('images')
    for (const part of parts) this[part] = pastedParts.has(part)
  }
}
