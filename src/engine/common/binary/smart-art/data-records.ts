/** The binary form of a diagram's data points, and of the points for the shapes that show them. */
import { attributeBlock, childRecords, countedRecords, type Form } from '../../base/records/forms'
import { converted, int32, scaled, type Kind } from '../../base/records/records'
import { unitsPerRadian } from '../../drawing/geometry/ellipse-arc'
import {
  CSmartArtConnection,
  CSmartArtData,
  CSmartArtDataModel,
  CSmartArtPoint,
  CSmartArtSurface,
} from '../../SmartArts/model/data-model'
import { CSmartArtPresProps } from '../../SmartArts/model/presentation-properties'
import { CSmartArtVarList } from '../../SmartArts/model/variables'
import { storedFill } from '../drawing/fill-records'
import { textBody } from '../drawing/form-states'
import { storedLine } from '../drawing/line-records'
import { storedShapeProps, storedStyle } from '../drawing/shape-properties'

/**
 * The numbers identify the records in the file. A changed number would make existing files load
 * wrongly, so a new variable needs a number that is still free.
 */
export const storedVariables: Form<CSmartArtVarList> = childRecords(CSmartArtVarList, {
  animLvl: 0,
  animOne: 1,
  bulletEnabled: 2,
  chMax: 3,
  chPref: 4,
  dir: 5,
  hierBranch: 6,
  orgChart: 7,
  resizeHandles: 8,
})

/**
 * Factors are stored as whole hundred-thousandths, so 0.25 becomes 25,000.
 */
const factorUnits = 100_000
/** Added before rounding down, because binary fractions are inexact: 0.29 is 28,999.999… units. */
const rounding = 1e-6
/**
 * Rounding down also holds below zero: -0.000015 is -1.5 units and becomes -2. The small addition
 * does no harm there, as -0.1 gives -9,999.999999, which goes down to -10,000 and is read back as
 * -0.1.
 */
const factor: Kind<number> = converted<number, number>(
  int32,
  value => Math.floor(value * factorUnits + rounding),
  stored => stored / factorUnits,
)

/** Changes to the place that the layout gives a shape. They are not stored if 0, which means the same as no value. */
const unsetAtZero = [
  'custAng',
  'custLinFactNeighborX',
  'custLinFactNeighborY',
  'custLinFactX',
  'custLinFactY',
  'custRadScaleInc',
  'custRadScaleRad',
  'custScaleX',
  'custScaleY',
] as const

/**
 * Attributes and child records have separate numbers, so the 1 of coherent3DOff and the 1 of style
 * don't collide. The first function below prepares the properties for writing; reading takes them
 * as they are.
 */
const storedPresProps: Kind<CSmartArtPresProps> = converted<CSmartArtPresProps, CSmartArtPresProps>(
  attributeBlock(
    CSmartArtPresProps,
    {
      coherent3DOff: 1,
      csCatId: 2,
      csTypeId: 3,
      custAng: [4, scaled(int32, unitsPerRadian)],
      custFlipHor: 5,
      custFlipVert: 6,
      custLinFactNeighborX: [7, factor],
      custLinFactNeighborY: [8, factor],
      custLinFactX: [9, factor],
      custLinFactY: [10, factor],
      custRadScaleInc: [11, factor],
      custRadScaleRad: [12, factor],
      custScaleX: [13, factor],
      custScaleY: [14, factor],
      custSzX: 15,
      custSzY: 16,
      custT: 17,
      loCatId: 18,
      loTypeId: 19,
      phldr: 20,
      phldrT: 21,
      presAssocID: 22,
      presName: 23,
      presStyleCnt: 24,
      presStyleIdx: 25,
      presStyleLbl: 26,
      qsCatId: 27,
      qsTypeId: 28,
    },
    { presLayoutVars: [0, storedVariables], style: [1, storedStyle] },
  ),
  props => {
    // Without a zero among these fields, the object is written as it is and no copy is made.
    if (!unsetAtZero.some(name => props[name] === 0)) return props
    // Writing must not change the diagram, so the zeros are dropped from a copy. After reading,
    // such a field is undefined and no longer 0.
    const stored = props.copy()
    for (const name of unsetAtZero) if (stored[name] === 0) stored[name] = undefined
    return stored
  },
  stored => stored,
)

/**
 * One form serves the points with the user's text and those that stand for shapes. They differ in
 * type and in which of the three records they have.
 */
const storedPoint = attributeBlock(
  CSmartArtPoint,
  { modelId: 0, type: 1, cxnId: 2 },
  { prSet: [0, storedPresProps], spPr: [1, storedShapeProps], t: [2, textBody] },
)

/**
 * A connection refers to its points by id alone, so it needs attributes but no child records.
 */
const storedConnection = attributeBlock(CSmartArtConnection, {
  modelId: 0,
  type: 1,
  srcId: 2,
  destId: 3,
  srcOrd: 4,
  destOrd: 5,
  parTransId: 6,
  sibTransId: 7,
  presId: 8,
})

const storedSurface = childRecords(CSmartArtSurface, { fill: [0, storedFill], ln: [1, storedLine] })

/**
 * Also used for the three sets of data inside a layout definition.
 */
export const storedData: Form<CSmartArtData> = childRecords(CSmartArtData, {
  dataModel: [
    0,
    childRecords(CSmartArtDataModel, {
      ptLst: [0, countedRecords(storedPoint)],
      cxnLst: [1, countedRecords(storedConnection)],
      bg: [2, storedSurface],
      whole: [3, storedSurface],
    }),
  ],
})
