/*
 * Maps a drawing theme to plain JSON and back. Small formats for colours, mappings, fills, lines
 * and fonts are combined into one format for the properties of the theme, which both directions
 * use. Writing records the plain theme in the writer under its id, and reading records the new
 * theme in the reader under the id found in the JSON.
 */
import { ThemeColorSlot } from '../base/constants/drawing-codes'
import { enumeration, list, type PlainObject } from '../base/records/records'
import { CColorMapping } from '../drawing/format/color-mapping'
import { CEffectStyle, CThemeFormatScheme } from '../drawing/format/format-scheme'
import {
  CCustomColor,
  CDrawingTheme,
  CExtraColorScheme,
  CObjectDefaults,
  CThemeColorScheme,
  CThemeProps,
} from '../drawing/format/theme'
import { CThemeFontCollection, CThemeFontScheme } from '../drawing/format/theme-fonts'
import { color } from './colors'
import { fill } from './fills'
import { isObject, jsonObject, asText } from './json-forms'
import { operations } from './operations'
import type { CJsonReader } from './json-reader'
import type { CJsonWriter } from './json-writer'
import { effectList, line } from './lines-and-effects'
import { shapeStyle, spPr } from './shape-properties'
import { bodyPr, lstStyle } from './text/body-props'

export const clrScheme = jsonObject(
  CThemeColorScheme,
  {
    name: 'name',
    dk1: color,
    lt1: color,
    dk2: color,
    lt2: color,
    accent1: color,
    accent2: color,
    accent3: color,
    accent4: color,
    accent5: color,
    accent6: color,
    hlink: color,
    folHlink: color,
    // Themes never set these two colours. The colour mapping replaces them by others.
    bg1: color,
    bg2: color,
    extension: 'extLst',
  },
  'clrScheme',
)

const slot = enumeration(ThemeColorSlot)

/** JSON format of a colour mapping: for each colour that drawings use, the theme colour that is shown. */
export const clrMap = jsonObject(CColorMapping, {
  bg1: slot,
  tx1: slot,
  bg2: slot,
  tx2: slot,
  accent1: slot,
  accent2: slot,
  accent3: slot,
  accent4: slot,
  accent5: slot,
  accent6: slot,
  hlink: slot,
  folHlink: slot,
})

/**
 * Has its own name because `writeTheme` also applies it, to one scheme at a time.
 */
const extraScheme = jsonObject(CExtraColorScheme, { clrScheme, clrMap })

const fonts = jsonObject(CThemeFontCollection, {})

const fmtScheme = jsonObject(CThemeFormatScheme, {
  name: 'name',
  fillStyleLst: list(fill),
  lnStyleLst: list(line),
  effectStyleLst: list(jsonObject(CEffectStyle, { effectLst: effectList })),
  bgFillStyleLst: list(fill),
})

/**
 * Shared by `lnDef`, `spDef` and `txDef`, which differ only in their place in the JSON.
 */
const objectDefault = jsonObject(CObjectDefaults, { spPr, bodyPr, lstStyle, style: shapeStyle })

/**
 * In a pair, the first part is the path in the JSON and the second is the format of the value. The
 * property `clrScheme`, for example, belongs to `themeElements.clrScheme`.
 */
const theme = jsonObject(CThemeProps, {
  custClrLst: list(jsonObject(CCustomColor, { color })),
  name: 'name',
  lnDef: ['objectDefaults.lnDef', objectDefault],
  spDef: ['objectDefaults.spDef', objectDefault],
  txDef: ['objectDefaults.txDef', objectDefault],
  clrScheme: ['themeElements.clrScheme', clrScheme],
  fmtScheme: ['themeElements.fmtScheme', fmtScheme],
  fontScheme: [
    'themeElements.fontScheme',
    jsonObject(CThemeFontScheme, { major: ['majorFont', fonts], minor: ['minorFont', fonts] }),
  ],
  extraClrSchemeLst: list(extraScheme),
  isThemeOverride: 'isThemeOverride',
  otherElements: 'otherElements',
})

/** Writes a theme. Its custom colours are written, but `readTheme` ignores them. */
export function writeTheme(writer: CJsonWriter, drawingTheme: CDrawingTheme): PlainObject {
  // The extra schemes come after the spread so that they replace what the format gave. A theme
  // without any gets an empty array here, which `readTheme` turns back into undefined. The id is
  // not one of the properties, so it is added separately.
  const plain = {
    ...theme.toPlain(drawingTheme.props),
    extraClrSchemeLst: (drawingTheme.props.extraClrSchemeLst ?? []).map(scheme => extraScheme.toPlain(scheme)),
    id: drawingTheme.id,
  }
  writer.themes.set(drawingTheme.id, plain)
  return plain
}

/**
 * If the format yields no properties, the theme is built from new, default ones, so the caller
 * gets a theme in that case too.
 */
export function readTheme(reader: CJsonReader, plain: unknown): CDrawingTheme {
  const props = theme.fromPlain(plain) ?? new CThemeProps()
  props.custClrLst = undefined
  if (props.extraClrSchemeLst?.length === 0) props.extraClrSchemeLst = undefined
  const newTheme = reader.run(() => new CDrawingTheme(props))
  const id = isObject(plain) ? asText(plain.id) : undefined
  // A theme without a readable id is still returned, but isn't entered in the reader's map.
  if (id !== undefined) reader.themes.set(id, newTheme)
  return newTheme
}

export const [writeClrScheme, readClrScheme] = operations(clrScheme)
export const [writeColorMapping, readColorMapping] = operations(clrMap)
