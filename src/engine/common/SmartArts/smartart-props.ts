import { ofClass } from '../base/history/zyl-dfh'
import { recordedFields } from '../base/records/recorded-fields'
import { int32, nested, record } from '../base/records/records'
import { CSmartArtColorsDef } from './model/colours'
import { CSmartArtData } from './model/data-model'
import { CSmartArtLayoutDef } from './model/layout-definition'
import { SmartArtDFH } from './model/smartart-dfh'
import { CSmartArtStyleDef } from './model/styles'
import type { CSmartArtDrawing } from './smartart-drawing'

/** What a graphic is made of: the user's points, and how they become shapes. All of them are values. */
export class CSmartArtProps extends record({
  /** Which layout of the gallery it is. */
  artType: int32,
  dataPart: nested(CSmartArtData),
  layoutDef: nested(CSmartArtLayoutDef),
  colorsDef: nested(CSmartArtColorsDef),
  styleDef: nested(CSmartArtStyleDef),
}) {}

/** The recorded setters of what a graphic is made of. */
export const smartArtFields = recordedFields(
  CSmartArtProps,
  {
    get: (drawing: CSmartArtDrawing) => drawing.art,
    put(drawing, art) {
      drawing.art = art
    },
    isTarget: ofClass(SmartArtDFH.Drawing),
  },
  {
    artType: SmartArtDFH.ArtType,
    dataPart: SmartArtDFH.DataPart,
    layoutDef: SmartArtDFH.LayoutDefinition,
    colorsDef: SmartArtDFH.ColorDefinition,
    styleDef: SmartArtDFH.StyleDefinition,
  },
)
