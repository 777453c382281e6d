/** What a paste can take of copied cells, by the name that the user chooses. */
const kinds = {
  pasteAll: {},
  /** For text in shapes. */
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

/** Which parts of copied cells a paste takes. */
export class PasteSpecialState implements Readonly<Record<PastePart, boolean>> {
  /** Undefined while the user has chosen nothing. */
  kind: PasteSpecialKind | undefined = undefined
  val = true
  /** Formulas rather than their results. */
  formula = true
  numFormat = true
  borders = true
  tables = true
  images = true
  /** The look of text in shapes, and all else that cells look like. */
  format = true
  /** Comments. */
  extraPart = true
  /** Of columns. */
  width = false
  transpose = false

  /** `isFromText`: what was pasted last came from a text document. */
  selectKind(kind: PasteSpecialKind | undefined, isFromText = false): void {
    const { only, without = [], also = [] }: KindRule = kinds[kind ?? 'pasteAll']
    this.kind = kind
    const taken = new Set<PastePart>([...(only ?? plainParts), ...also])
    for (const part of without) taken.delete(part)
    if (kind === 'textOnly' && isFromText) taken.add('images')
    for (const part of parts) this[part] = taken.has(part)
  }
}
