/*
 * Describes the settings of a section in JSON, from page size and margins to columns, borders and
 * the numbering of notes and lines. The smaller tables are combined into the one for the whole
 * section, and two of them are also offered as pairs of functions for use on their own.
 */
import { bool, enumeration, list, type Kind } from '../../base/records/records'
import {
  BorderPages,
  CLineNumbering,
  CNoteSettings,
  CPageBorders,
  CPageMargins,
  CPageNumbering,
  CPageSize,
  CSectionColumn,
  CSectionColumns,
  CSectionSettings,
  NumberRestart,
  PageOrientation,
} from '../../../word/sections/section-settings'
import { NumberingFormat } from '../../../word/text/numbering/numbering-format'
import { jsonObject, jsonValue, twips } from '../json-forms'
import { operations } from '../operations'
import { border } from './shared-formats'

/**
 * Line numbering below uses the same codes under other words: `eachPage` is written as 'newPage'
 * there.
 */
const { Continuous: continuous, EachPage: eachPage, EachSection: eachSect } = NumberRestart

const noteSettings = jsonObject(CNoteSettings, {
  numFmt: enumeration(NumberingFormat),
  numRestart: enumeration({ continuous, eachPage, eachSect }),
  numStart: 'numStart',
  pos: 'pos',
})

/**
 * `space` occurs twice, once for the columns as a whole and once for each entry of the list, both
 * in twips.
 */
const columns = jsonObject(CSectionColumns, {
  cols: ['col', list(jsonObject(CSectionColumn, { w: twips, space: twips }))],
  equalWidth: 'equalWidth',
  num: 'num',
  sep: 'sep',
  space: twips,
})

/** Creates a format for booleans that are written as one of two words. Any other word is read as true. */
function eitherOr(isTrue: string, isFalse: string): Kind<boolean> {
  // Values that aren't strings are left to `bool`. With 'page' and 'text', only the string 'text'
  // is read as false.
  return jsonValue<boolean>(
    value => (value ? isTrue : isFalse),
    plain => (typeof plain === 'string' ? plain !== isFalse : bool.fromPlain(plain)),
  )
}

const { All: allPages, First: firstPage, NotFirst: notFirstPage } = BorderPages

/**
 * Two properties are booleans in the document but words in JSON: borders measured from the page
 * have `offsetFrom` 'page', and those behind the text have `zOrder` 'back'.
 */
const pageBorders = jsonObject(CPageBorders, {
  pages: ['display', enumeration({ allPages, firstPage, notFirstPage })],
  bottom: border,
  left: border,
  right: border,
  top: border,
  isFromPage: ['offsetFrom', eitherOr('page', 'text')],
  isBehindText: ['zOrder', eitherOr('back', 'front')],
})

const { Portrait: portrait, Landscape: landscape } = PageOrientation

/**
 * Footnotes and endnotes share one format. A format without a name, as in `h: twips`, keeps the
 * name of the property.
 */
export const sectionSettings = jsonObject(CSectionSettings, {
  cols: columns,
  endnotePr: noteSettings,
  footnotePr: noteSettings,
  lnNumType: jsonObject(CLineNumbering, {
    countBy: 'countBy',
    distance: twips,
    restart: enumeration({ continuous, newPage: eachPage, newSection: eachSect }),
    start: 'start',
  }),
  pgBorders: pageBorders,
  pgMar: jsonObject(CPageMargins, {
    bottom: twips,
    footer: twips,
    gutter: twips,
    header: twips,
    left: twips,
    right: twips,
    top: twips,
  }),
  pgNumType: jsonObject(CPageNumbering, { start: 'start', format: ['fmt', enumeration(NumberingFormat)] }),
  pgSz: jsonObject(CPageSize, { h: twips, orient: enumeration({ portrait, landscape }), w: twips }),
  rtlGutter: 'rtlGutter',
  titlePg: 'titlePg',
  type: 'type',
})

/**
 * Each pair is ordered: the first function writes and the second reads.
 */
export const [writeFootnotePr, readFootnotePr] = operations(noteSettings)
export const [writePageBorders, readPageBorders] = operations(pageBorders)
