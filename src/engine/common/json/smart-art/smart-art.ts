/** JSON format of diagrams: their data, their definitions, and the shapes with which they were last drawn. */
import { enumeration, int32, type PlainObject } from '../../base/records/records'
import '../../binary/smart-art/frame-content'
import { drawingFields } from '../../drawing/objects/drawing-props'
import { CSmartArtDrawingGroup } from '../../SmartArts/drawing-part'
import { ConnectionType, PointType } from '../../SmartArts/model/codes'
import {
  CSmartArtConnection,
  CSmartArtData,
  CSmartArtDataModel,
  CSmartArtPoint,
  CSmartArtSurface,
} from '../../SmartArts/model/data-model'
import { CSmartArtLayoutDef } from '../../SmartArts/model/layout-definition'
import { CSmartArtPresProps } from '../../SmartArts/model/presentation-properties'
import { completeFrames, CSmartArtDrawing } from '../../SmartArts/smartart-drawing'
import { CSmartArtProps } from '../../SmartArts/smartart-props'
import { registerDrawingForm, writeDrawing } from '../drawing-forms'
import { readCommon, readMembers, writeCommon } from '../drawings'
import { fill } from '../fills'
import { isObject, jsonObject, asList } from '../json-forms'
import type { CJsonReader } from '../json-reader'
import type { CJsonWriter } from '../json-writer'
import { line } from '../lines-and-effects'
import { shapeStyle, spPr } from '../shape-properties'
import { readTextBody, writeTextBody } from '../text/text-body'
import { colorsDef, definitionHead, layoutNode, styleDef, variables } from './definitions'

// Data

const point = jsonObject(CSmartArtPoint, {
  prSet: jsonObject(CSmartArtPresProps, { presLayoutVars: variables, style: shapeStyle }),
  spPr,
  type: enumeration(PointType),
  t: false,
})
const connection = jsonObject(CSmartArtConnection, { type: enumeration({ ...ConnectionType }) })
/**
 * The background and the whole diagram share this form.
 */
const surface = jsonObject(CSmartArtSurface, { fill, ln: line })

/**
 * Texts are left out of the form `point` and added here, because `writeTextBody` needs the writer.
 * The result is undefined if there is no data model.
 */
function writeData(writer: CJsonWriter, data: Readonly<CSmartArtData> | undefined): PlainObject | undefined {
  const model = data?.dataModel
  return (
    model && {
      ptLst: model.ptLst?.map(modelPoint => ({ ...point.toPlain(modelPoint), t: writeTextBody(writer, modelPoint.t) })),
      // The type is written as in the model, without a name.
      cxnLst: model.cxnLst?.map(modelConnection => ({
        ...connection.toPlain(modelConnection),
        type: modelConnection.type,
      })),
      bg: model.bg && surface.toPlain(model.bg),
      whole: model.whole && surface.toPlain(model.whole),
    }
  )
}

/**
 * The counterpart of `writeData`. An object without any members still gives a data model, with
 * empty lists of points and connections; only something that isn't an object gives undefined.
 */
function readData(reader: CJsonReader, plain: unknown): CSmartArtData | undefined {
  if (!isObject(plain)) return undefined
  const dataModel = new CSmartArtDataModel({
    ptLst: asList(plain.ptLst).flatMap(plainPoint => {
      const dataPoint = point.fromPlain(plainPoint)
      // The form skips `t`, so the text is set afterwards with the reader.
      if (dataPoint && isObject(plainPoint)) dataPoint.t = readTextBody(reader, plainPoint.t)
      // The empty array makes `flatMap` drop a point that can't be read.
      return dataPoint ?? []
    }),
    cxnLst: asList(plain.cxnLst).flatMap(plainConnection => connection.fromPlain(plainConnection) ?? []),
    bg: surface.fromPlain(plain.bg),
    whole: surface.fromPlain(plain.whole),
  })
  return new CSmartArtData({ dataModel })
}

// Layouts

const layoutHead = jsonObject(CSmartArtLayoutDef, {
  ...definitionHead,
  layoutNode,
  sampData: false,
  styleData: false,
  clrData: false,
})
/**
 * These members each hold a complete data model, whose texts need the writer or the reader. They
 * are switched off in `layoutHead` and handled by the two functions below; a new sample member has
 * to be added in both places.
 */
const samples = ['sampData', 'styleData', 'clrData'] as const

function writeLayoutDef(writer: CJsonWriter, layout: Readonly<CSmartArtLayoutDef>): PlainObject {
  const plain = layoutHead.toPlain(layout)
  // A sample that the layout doesn't have is set to undefined, and `JSON.stringify` then omits it.
  for (const name of samples) plain[name] = writeData(writer, layout[name])
  return plain
}

function readLayoutDef(reader: CJsonReader, plain: unknown): CSmartArtLayoutDef | undefined {
  const layout = layoutHead.fromPlain(plain)
  // Samples that are missing in the JSON become undefined, as `readData` returns nothing for them.
  if (layout && isObject(plain)) for (const name of samples) layout[name] = readData(reader, plain[name])
  return layout
}

// The graphic

function readPart(reader: CJsonReader, plain: unknown): CSmartArtDrawingGroup | undefined {
  // Without a stored drawing there is no group, and `readSmartArt` then leaves the diagram without
  // shapes.
  if (!isObject(plain)) return undefined
  const part = new CSmartArtDrawingGroup()
  // The group gets its own properties first, then its shapes are read into it.
  part.props = readCommon(reader, plain, part).share()
  readMembers(reader, plain.spTree, part)
  return part
}

/**
 * Stores the shapes as last drawn, under `drawing`, next to the data and definitions they were
 * made from. Definitions that the diagram doesn't have stay undefined.
 */
export function writeSmartArt(writer: CJsonWriter, drawing: CSmartArtDrawing): PlainObject {
  const { art, drawingPart } = drawing
  return {
    ...writeCommon(drawing),
    artType: art.artType,
    dataModel: writeData(writer, art.dataPart),
    layoutDef: art.layoutDef && writeLayoutDef(writer, art.layoutDef),
    colorsDef: art.colorsDef && colorsDef.toPlain(art.colorsDef),
    styleDef: art.styleDef && styleDef.toPlain(art.styleDef),
    drawing: writeDrawing(writer, drawingPart),
  }
}

/**
 * Builds the diagram in the order properties, data with definitions, then shapes. Each definition
 * is read on its own, so one that is missing or invalid leaves just its own member undefined.
 */
export function readSmartArt(reader: CJsonReader, plain: Readonly<PlainObject>): CSmartArtDrawing {
  const drawing = new CSmartArtDrawing()
  drawing.props = readCommon(reader, plain, drawing).share()
  drawing.art = new CSmartArtProps({
    artType: int32.fromPlain(plain.artType),
    dataPart: readData(reader, plain.dataModel),
    layoutDef: readLayoutDef(reader, plain.layoutDef),
    colorsDef: colorsDef.fromPlain(plain.colorsDef),
    styleDef: styleDef.fromPlain(plain.styleDef),
  }).share()
  const part = readPart(reader, plain.drawing)
  if (part) {
    // The link is made in both directions: the diagram lists the group among its shapes, and the
    // group refers to the diagram as its parent. Both lines have to stay together.
    drawing.spTree.push(part)
    drawingFields.group.put(part, drawing)
  }
  // Called last, when the data, the definitions and the shapes are all in place.
  completeFrames(drawing)
  return drawing
}

// Registration happens when the module is loaded, so importing it for its side effect is enough,
// as the test does.
registerDrawingForm('smartArt', {
  type: 'smartArt',
  // A drawing of another class gives undefined instead of a wrong record.
  write: (writer, drawing) => (drawing instanceof CSmartArtDrawing ? writeSmartArt(writer, drawing) : undefined),
  read: readSmartArt,
})
