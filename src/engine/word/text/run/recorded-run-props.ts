import type { Change, HistoryTarget } from '../../../common/base/history/change'
import {
  FieldChange,
  recordedFields,
  recordedValue,
  setFields,
  type Accessor,
  type RecordedField,
} from '../../../common/base/records/recorded-fields'
import { fieldsInside, nested, type Field } from '../../../common/base/records/records'
import { CRunFonts } from '../props/run-fonts'
import { CRunLanguage } from '../props/run-language'
import { CRunProps } from '../props/run-props'

/** Properties of text without formatting of its own. */
export const noRunProps = new CRunProps().share()

/**
 * Creates recorded setters for the run properties that `accessor` reads and writes. The numbers of their changes begin
 * with `first`.
 */
export function recordedRunProps<Target extends HistoryTarget>(
  first: number,
  accessor: Accessor<Target, Readonly<CRunProps>>,
) {
  const fields = recordedFields(CRunProps, accessor, {
    Bold: first + 1,
    Italic: first + 2,
    Strikeout: first + 3,
    Underline: first + 4,
    FontSize: first + 5,
    Color: first + 6,
    VertAlign: first + 7,
    Highlight: first + 8,
    HighlightColor: first + 9,
    RStyle: first + 10,
    Spacing: first + 11,
    DStrikeout: first + 12,
    Caps: first + 13,
    SmallCaps: first + 14,
    Position: first + 15,
    RFonts: first + 16,
    Lang: first + 17,
    Unifill: first + 18,
    Shd: first + 19,
    PrChange: first + 20,
    TextFill: first + 21,
    TextOutline: first + 22,
    BoldCS: first + 23,
    ItalicCS: first + 24,
    FontSizeCS: first + 25,
    ExtraKind: first + 26,
    CS: first + 27,
  })
  const fonts = recordedFields(CRunFonts, fields.RFonts, {
    Latin: first + 50,
    HAnsi: first + 51,
    CS: first + 52,
    EastAsia: first + 53,
    Hint: first + 54,
    LatinTheme: first + 55,
    HAnsiTheme: first + 56,
    CSTheme: first + 57,
    EastAsiaTheme: first + 58,
  })
  const languages = recordedFields(CRunLanguage, fields.Lang, {
    Val: first + 60,
    EastAsia: first + 61,
    Bidi: first + 62,
  })
  const all = recordedValue(first, nested(CRunProps), {
    ...accessor,
    // A damaged change can contain no properties.
    put: (target, props: Readonly<CRunProps> | undefined) => accessor.put(target, props ?? noRunProps),
  })
  const setters = new Map<number, Field['set']>()
  for (const field of CRunProps.fields) {
    addSetters(setters, [field], fields)
    if (field.name === 'RFonts') addSetters(setters, fieldsInside(field, CRunFonts), fonts)
    if (field.name === 'Lang') addSetters(setters, fieldsInside(field, CRunLanguage), languages)
  }

  return {
    fields,
    fonts,
    languages,
    /** Sets all properties in one change. */
    all,

    /**
     * Makes one change for each field that differs, so that users who change different fields don't overwrite each
     * other.
     */
    set(target: Target, next: Readonly<CRunProps>): void {
      setFields(fonts, target, next.RFonts)
      setFields(languages, target, next.Lang)
      setFields(fields, target, next)
      // Sets the few fields that have no number of their own.
      all.set(target, next)
    },

    /**
     * Merges a later change into an earlier change of all properties, which then has the same result as both. Returns
     * false if the later change sets all properties too, so that the earlier one isn't needed any more.
     */
    mergeLater(earlier: Change, later: Change): boolean {
      if (!(earlier instanceof FieldChange) || later.target !== earlier.target) return true
      if (later.type === first) return false
      const set = setters.get(later.type)
      if (!set || !(later instanceof FieldChange)) return true
      const merged = earlier.now instanceof CRunProps ? earlier.now.copy() : new CRunProps()
      set(merged, later.now)
      earlier.now = merged.share()
      return true
    },
  }
}

type RecordedFields<Target> = { readonly [name: string]: RecordedField<Target, unknown> }

function addSetters<Target>(
  setters: Map<number, Field['set']>,
  rows: readonly Field[],
  fields: RecordedFields<Target>,
): void {
  for (const { name, set } of rows) {
    const number = fields[name]?.number
    if (number !== undefined) setters.set(number, set)
  }
}
