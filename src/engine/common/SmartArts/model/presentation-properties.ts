import { bool, double, int32, nested, record, string } from '../../base/records/records'
import { CShapeStyleRefs } from '../../drawing/format/shape-styles'
import { CSmartArtVarList } from './variables'

/** What a presentation point says of its shape: which layout node made it, and what the user has changed by hand. */
export class CSmartArtPresProps extends record(
  {
    coherent3DOff: bool,
    csCatId: string,
    csTypeId: string,
    /** In radians, on top of the angle that the layout gives. */
    custAng: double,
    custFlipHor: bool,
    custFlipVert: bool,
    /** Factors of the shape's own width and height, by which it stands beside its place. */
    custLinFactNeighborX: double,
    custLinFactNeighborY: double,
    custLinFactX: double,
    custLinFactY: double,
    custRadScaleInc: double,
    custRadScaleRad: double,
    custScaleX: double,
    custScaleY: double,
    /** In EMU. */
    custSzX: int32,
    custSzY: int32,
    /** The user has chosen the size of the letters. */
    custT: bool,
    loCatId: string,
    loTypeId: string,
    /** The point has no text yet, and asks for one with `phldrT`. */
    phldr: bool,
    phldrT: string,
    /** The model id of the data point that is shown. */
    presAssocID: string,
    /** The name of the layout node that made the point. */
    presName: string,
    /** How many shapes share the style label, and which of them this one is, from 0. */
    presStyleCnt: int32,
    presStyleIdx: int32,
    presStyleLbl: string,
    qsCatId: string,
    qsTypeId: string,
    presLayoutVars: nested(CSmartArtVarList),
    style: nested(CShapeStyleRefs),
  },
  'flags',
) {}

const noPlaceholders: ReadonlyMap<string | undefined, ReadonlySet<string | undefined>> = new Map([
  ['node1', new Set(['imageRepeatNode'])],
  [
    'alignImgPlace1',
    new Set([
      ...['ChildAccent', 'bentUpArrow1', 'ParentShape1', 'ParentShape2'],
      ...['Text1', 'Text2', 'Text3', 'Text4', 'Text5', 'Text6'],
    ]),
  ],
  ['bgImgPlace1', new Set(['LeftNode', 'RightNode', 'Background'])],
  ['alignNode1', new Set(['imageAccentRepeatNode'])],
])
const pictureLabels: ReadonlySet<string | undefined> = new Set(['alignImgPlace1', 'bgImgPlace1', 'fgImgPlace1'])
const pictureNames: ReadonlySet<string | undefined> = new Set(['Image', 'imageRepeatNode', 'pictRect'])

/** The shape is a place for a picture. */
export function isImagePlaceholder(props: Readonly<CSmartArtPresProps> | undefined): boolean {
  if (!props) return false
  const { presStyleLbl: label, presName: name } = props
  if (noPlaceholders.get(label)?.has(name)) return false
  return (
    pictureLabels.has(label) ||
    pictureNames.has(name) ||
    name?.includes('image') === true ||
    (name === 'rect1' && (label === 'bgShp' || label === 'lnNode1')) ||
    (name === 'adorn' && label === 'fgAccFollowNode1')
  )
}
