import { PlaceholderOrientation, PlaceholderSize, PlaceholderType } from '../../base/constants/drawing-codes'
import { bool, byte, enumeration, int32, nested, part, record, string } from '../../base/records/records'
import { CHyperlinkSpec } from './hyperlink'

export class CNvCommonProps extends record(
  {
    /** Unique in the slide, sheet or document. */
    id: int32,
    name: string,
    hidden: bool,
    title: string,
    descr: string,
    /** The drawing belongs to a form. */
    form: bool,
    hlinkClick: nested(CHyperlinkSpec),
    hlinkHover: nested(CHyperlinkSpec),
  },
  'flags',
) {}

/** Ties a shape of a slide to that shape of the layout or master from which it takes what it does not say itself. */
export class CPlaceholder extends record(
  {
    type: enumeration(PlaceholderType),
    /** A number as text; tells placeholders of the same type apart. */
    idx: string,
    orient: enumeration(PlaceholderOrientation),
    sz: enumeration(PlaceholderSize),
    hasCustomPrompt: bool,
  },
  'flags',
) {}

/** The sound or film that a picture stands for. `type` is 7 or 8, the type that the picture's own record has in files. */
export class CMediaRecord extends record({ type: byte, fileName: string }, 'flags') {}

export class CNvApplicationProps extends record({ ph: nested(CPlaceholder), media: nested(CMediaRecord) }, 'flags') {}

/**
 * The ends of a connector that are tied to other drawings: each has a drawing's id in the object registry and the index
 * of its connection site. Every kind of drawing has its locks here.
 */
export class CConnectionProps extends record(
  {
    /** See `DrawingLock`. */
    locks: int32,
    stCxnId: string,
    stCxnIdx: int32,
    endCxnId: string,
    endCxnIdx: int32,
  },
  'flags',
) {}

/** What a drawing is, as opposed to how it looks. */
export class CNonVisualProps extends record(
  { cNvPr: part(CNvCommonProps), nvPr: part(CNvApplicationProps), cNvCxnSpPr: part(CConnectionProps) },
  'flags',
) {}
