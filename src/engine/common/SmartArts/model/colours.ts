/*
 * Holds the colour definition of a diagram as plain records. A definition contains style labels,
 * and a label has six separate colour lists, three of them for text. A list keeps its colours
 * together with a method and a hue direction, but nothing here applies them.
 */
import { enumeration, list, nested, record, string } from '../../base/records/records'
import { drawingColor } from '../../drawing/format/colors'
import { ColorMethod, HueDirection } from './codes'
import { CSmartArtCategory, CSmartArtText } from './layout-definition'

/** Colours for the shapes with one style label. */
export class CSmartArtColorList extends record({
  list: list(drawingColor),
  meth: enumeration(ColorMethod),
  hueDir: enumeration(HueDirection),
}) {}

/** Colours of one style label. Layout nodes refer to it with `styleLbl`. */
export class CSmartArtColorStyleLabel extends record({
  name: string,
  effectClrLst: nested(CSmartArtColorList),
  fillClrLst: nested(CSmartArtColorList),
  linClrLst: nested(CSmartArtColorList),
  txEffectClrLst: nested(CSmartArtColorList),
  txFillClrLst: nested(CSmartArtColorList),
  txLinClrLst: nested(CSmartArtColorList),
}) {}

/**
 * `styleLbl` is a list without keys, so these records don't keep two labels from having the same
 * `name`.
 */
export class CSmartArtColorsDef extends record({
  uniqueId: string,
  minVer: string,
  title: nested(CSmartArtText),
  desc: nested(CSmartArtText),
  catLst: list(nested(CSmartArtCategory)),
  styleLbl: list(nested(CSmartArtColorStyleLabel)),
}) {}
