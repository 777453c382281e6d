import type { BinaryStreamReader } from '../../base/binary-stream-reader'
import type { MemoryStream } from '../../base/memory-stream'
import { attributeBlock } from '../../base/records/forms'
import { bool, converted, int32, Kind, list, nested, record } from '../../base/records/records'
import { CDrawingColor } from '../../drawing/format/colors'
import { CWriteCommentData } from '../../../slide/model/comments/comment-records'
import { CPresentationProps, CSlideSize } from '../../../slide/model/presentation-props'
import { CKioskShow, CShownSlides, CShowPr, CSlideRange } from '../../../slide/model/show-properties'
import { storedDrawingColor } from '../drawing/color-records'
import { oneAttribute } from '../drawing/kind-records'
import { storedListStyle } from '../drawing/text-records'
import { copyFields } from '../stored-fields'
import { storedComments } from './comment-records'

/** A record without content. If it is there, the value is true. */
class FlagRecord extends Kind<boolean> {
  write(_stream: MemoryStream): void {}

  read(_stream: BinaryStreamReader): boolean {
    return true
  }
}
const flag: Kind<boolean> = new FlagRecord()

/** Slide show settings in files. Each way of choosing the shown slides has its own record there. */
class CStoredShow extends record({
  ...CShowPr.rows,
  penClr: nested(CDrawingColor),
  custShow: int32,
  showAll: bool,
  range: nested(CSlideRange),
}) {}

const storedShow = attributeBlock(
  CStoredShow,
  { loop: 0, showAnimation: 1, showNarration: 2, useTimings: 3 },
  {
    browse: [0, flag],
    custShow: [1, oneAttribute(int32)],
    kiosk: [2, attributeBlock(CKioskShow, { restart: 0 })],
    penClr: [3, storedDrawingColor],
    present: [4, flag],
    showAll: [5, flag],
    range: [6, attributeBlock(CSlideRange, { start: 0, end: 1 })],
  },
)

const showProps: Kind<CShowPr> = converted<CShowPr, CStoredShow>(storedShow, toStored, fromStored)

function toStored(props: Readonly<CShowPr>): CStoredShow {
  const stored = copyFields(CStoredShow, props)
  const { showAll, range, custShow } = props.show ?? {}
  const hasRange = range?.start !== undefined && range.end !== undefined
  return Object.assign(stored, {
    browse: props.browse || undefined,
    present: props.present || undefined,
    showAll,
    range: hasRange && !showAll ? range : undefined,
    custShow: showAll ? undefined : custShow,
  })
}

/**
 * Returns the slide show settings of a file. `showAll` is ignored if slides are chosen, because files then have that
 * record even for "not all".
 */
function fromStored(stored: CStoredShow): CShowPr {
  const { showAll, range, custShow } = stored
  const props = copyFields(CShowPr, stored)
  const isChosen = range !== undefined || custShow !== undefined
  if (isChosen || showAll) props.show = new CShownSlides({ showAll: showAll && !isChosen, range, custShow })
  return props
}

/** Presentation properties as files store them, together with the comments on the whole presentation. */
export class CStoredPresentation extends record({
  ...CPresentationProps.rows,
  comments: list(nested(CWriteCommentData)),
}) {}

export const storedPresentation = attributeBlock(
  CStoredPresentation,
  {
    autoCompressPictures: 0,
    bookmarkIdSeed: 1,
    compatMode: 2,
    conformance: 3,
    embedTrueTypeFonts: 4,
    firstSlideNum: 5,
    removePersonalInfoOnSave: 6,
    rtl: 7,
    saveSubsetFonts: 8,
    serverZoom: 9,
    showSpecialPlsOnTitleSld: 10,
    strictFirstAndLastChars: 11,
  },
  {
    sldSz: [0, attributeBlock(CSlideSize, { cx: 0, cy: 1, type: 2 })],
    showPr: [1, showProps],
    defaultTextStyle: [2, storedListStyle],
    comments: [3, storedComments],
  },
)
