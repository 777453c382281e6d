import { onResetEngine } from '../base/reset-engine'
import type { ModuleFace } from './font-engine/font-module'
import { raiseFontsVersion } from './fonts-version'

/** Line metrics of a font face in font units. The descender is negative. */
export interface FaceMetrics {
  readonly ascender: number
  readonly descender: number
  /** Distance from baseline to baseline. */
  readonly height: number
}

/** Rule for line heights. The first is for documents, the second for presentations and the third for spreadsheets. */
export type MetricsMode = 'eastAsian' | 'wideScript' | 'plain'

let mode: MetricsMode = 'eastAsian'

/** Sets the rule for line heights. Each editor calls this once, before it measures any text. */
export function setMetricsMode(newMode: MetricsMode): void {
  if (newMode === mode) return
  mode = newMode
  raiseFontsVersion()
}

export function getMetricsMode(): MetricsMode {
  return mode
}

onResetEngine(() => setMetricsMode('eastAsian'))

/** Bits 20 to 24, 26, 27 and 29 of the second Unicode range: Korean, Japanese and Chinese characters. */
const wideScriptRanges = 770703360
/** Bits of the first code page range for Japanese, simplified Chinese, Korean and traditional Chinese. */
const eastAsianCodePages = 1966080
const useTypographicMetrics = 128
const absentVersion = 0xffff

/** Parts of a font face that are needed for its line metrics. */
type FaceTables = Pick<ModuleFace, 'table' | 'familyName' | 'unitsPerEm'>

/** Returns the line metrics of a font file, corrected with its OS/2 table according to `metricsMode`. */
export function readFaceMetrics(face: FaceTables, metricsMode: MetricsMode): FaceMetrics {
  const headerMetrics = readHorizontalHeader(face)
  const os2 = readOs2(face)
  if (!os2) return headerMetrics

  if (metricsMode === 'wideScript') {
    let ascent = os2.windowsAscent
    let descent = -os2.windowsDescent
    if (os2.unicodeRange2 & wideScriptRanges) {
      const extra = Math.trunc(0.3 * (ascent - descent))
      ascent += (extra + 1) >> 1
      descent -= extra >> 1
    }
    const height = ascent - descent
    return headerMetrics.height < height ? { ascender: ascent, descender: descent, height } : headerMetrics
  }

  const typographic = os2.selection & useTypographicMetrics || face.familyName() === 'Cambria Math'
  const ascent = typographic ? os2.typographicAscender : os2.windowsAscent
  const descent = typographic ? os2.typographicDescender : -os2.windowsDescent
  const gap = typographic ? os2.typographicLineGap : 0
  const body = ascent - descent
  if (body <= 0) return headerMetrics
  if (metricsMode === 'eastAsian' && os2.codePageRange1 & eastAsianCodePages) {
    const height = Math.trunc(1.3 * body)
    const descender = Math.trunc(descent - 0.15 * body)
    return { ascender: height + descender, descender, height }
  }
  return { ascender: ascent, descender: descent, height: Math.max(headerMetrics.height, body + gap) }
}

function readHorizontalHeader(face: FaceTables): FaceMetrics {
  const view = viewOf(face.table('hhea')!)
  const ascender = view.getInt16(4)
  const descender = view.getInt16(6)
  const height = ascender - descender + view.getInt16(8)
  if (height > 0) return { ascender, descender, height }
  // Some embedded fonts leave these fields empty. Lines without a height would never fill a page.
  const em = face.unitsPerEm
  return { ascender: 0.9 * em, descender: -0.3 * em, height: 1.2 * em }
}

function readOs2(face: FaceTables) {
  const table = face.table('OS/2')
  // The first version of the table ends before the code pages.
  if (!table || table.length < 78) return undefined
  const view = viewOf(table)
  if (view.getUint16(0) === absentVersion) return undefined
  return {
    unicodeRange2: view.getUint32(46),
    selection: view.getUint16(62),
    typographicAscender: view.getInt16(68),
    typographicDescender: view.getInt16(70),
    typographicLineGap: view.getInt16(72),
    windowsAscent: view.getUint16(74),
    windowsDescent: view.getUint16(76),
    codePageRange1: table.length >= 82 ? view.getUint32(78) : 0,
  }
}

function viewOf(table: Uint8Array): DataView {
  return new DataView(table.buffer, table.byteOffset, table.byteLength)
}
