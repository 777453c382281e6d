import { bool, double, int32, nested, record, string } from '../../base/records/records'
import { CShapeStyleRefs } from '../../drawing/format/shape-styles'
import { CSmartArtVarList } from './variables'

/** Properties of a presentation point: the layout node that created it, and the user's own changes to its shape. */
export class CSmartArtPresProps extends record(
  {
    coherent3DOff: bool,
    csCatId: string,
    csTypeId: string,
    /** Rotation by the user in radians, added to the angle from the layout. */
    custAng: double,
    custFlipHor: bool,
    custFlipVert: bool,
    /** Horizontal offset as a fraction of the shape's width, added to `custLinFactX`. */
    custLinFactNeighborX: double,
    /** Vertical offset as a fraction of the shape's height, added to `custLinFactY`. */
    custLinFactNeighborY: double,
    /** Horizontal offset as a fraction of the shape's width. */
    custLinFactX: double,
    /** Vertical offset as a fraction of the shape's height. */
    custLinFactY: double,
    custRadScaleInc: double,
    custRadScaleRad: double,
    custScaleX: double,
    custScaleY: double,
    /** Width chosen by the user, in EMU. */
    custSzX: int32,
    /** Height chosen by the user, in EMU. */
    custSzY: int32,
    /** Whether the user has chosen the font size. */
    custT: bool,
    loCatId: string,
    loTypeId: string,
    /** Whether the point has no text yet and shows the placeholder text in `phldrT`. */
    phldr: bool,
    phldrT: string,
    /** Model id of the data point that is shown. */
    presAssocID: string,
    /** Name of the layout node that created the point. */
    presName: string,
    /** Number of shapes with the same style label. */
    presStyleCnt: int32,
    /** Index of this shape among those with the same style label, from 0. */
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
      'ChildAccent',
      'bentUpArrow1',
      'ParentShape1',
      'ParentShape2',
      'Text1',
      'Text2',
      'Text3',
      'Text4',
      'Text5',
      'Text6',
    ]),
  ],
  ['bgImgPlace1', new Set(['LeftNode', 'RightNode', 'Background'])],
  ['alignNode1', new Set(['imageAccentRepeatNode'])],
])
const pictureLabels: ReadonlySet<string | undefined> = new Set(['alignImgPlace1', 'bgImgPlace1', 'fgImgPlace1'])
const pictureNames: ReadonlySet<string | undefined> = new Set(['Image', 'imageRepeatNode', 'pictRect'])

/** Whether the shape is a placeholder for a picture. */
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
