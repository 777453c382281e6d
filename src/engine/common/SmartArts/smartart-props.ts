import { ofClass } from '../base/history/zyl-dfh'
import { recordedFields } from '../base/records/recorded-fields'
import { int32, nested, record } from '../base/records/records'
import { CSmartArtColorsDef } from './model/colours'
import { CSmartArtData } from './model/data-model'
import { CSmartArtLayoutDef } from './model/layout-definition'
import { SmartArtDFH } from './model/smartart-dfh'
import { CSmartArtStyleDef } from './model/styles'
import type { CSmartArtDrawing } from './smartart-drawing'

/** Data of a diagram: the user's points, and how they become shapes. All fields contain immutable values. */
export class CSmartArtProps extends record({
  /** Number of the layout in the gallery. */
  artType: int32,
  dataPart: nested(CSmartArtData),
  layoutDef: nested(CSmartArtLayoutDef),
  colorsDef: nested(CSmartArtColorsDef),
  styleDef: nested(CSmartArtStyleDef),
}) {}

/** Recorded setters for the data of a diagram. */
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
