/*
 * Describes a diagram style as records: titles, categories and a list of named labels, where a
 * label pairs nested shape style references with parts held as plain bytes, `scene3d`, `sp3d` and
 * `txPr`.
 */
import { list, nested, record, string } from '../../base/records/records'
import { bytes } from '../../drawing/format/bytes-kind'
import { CShapeStyleRefs } from '../../drawing/format/shape-styles'
import { CSmartArtCategory, CSmartArtText } from './layout-definition'

export class CSmartArtStyleLabel extends record({
  name: string,
  scene3d: bytes,
  sp3d: bytes,
  txPr: bytes,
  style: nested(CShapeStyleRefs),
}) {}

export class CSmartArtStyleDef extends record({
  uniqueId: string,
  minVer: string,
  title: nested(CSmartArtText),
  desc: nested(CSmartArtText),
  catLst: list(nested(CSmartArtCategory)),
  styleLbl: list(nested(CSmartArtStyleLabel)),
}) {}
