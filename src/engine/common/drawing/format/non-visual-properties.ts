import { PlaceholderOrientation, PlaceholderSize, PlaceholderType } from '../../base/constants/drawing-codes'
import { bool, byte, enumeration, int32, nested, part, record, string } from '../../base/records/records'
import { CHyperlinkSpec } from './hyperlink'

export class CNvCommonProps extends record(
  {
    /** Unique id within the slide, sheet or document. */
    id: int32,
    name: string,
    hidden: bool,
    title: string,
    descr: string,
    /** Whether the drawing belongs to a form. */
    form: bool,
    hlinkClick: nested(CHyperlinkSpec),
    hlinkHover: nested(CHyperlinkSpec),
  },
  'flags',
) {}

/**
 * Connects a shape on a slide to a shape of the layout or master, from which it inherits all properties that it doesn't
 * set itself.
 */
export class CPlaceholder extends record(
  {
    type: enumeration(PlaceholderType),
    /** A number as text, which distinguishes placeholders of the same type. */
    idx: string,
    orient: enumeration(PlaceholderOrientation),
    sz: enumeration(PlaceholderSize),
    hasCustomPrompt: bool,
  },
  'flags',
) {}

/** The sound or film that a picture represents. `type` is 7 or 8, the type of the picture's own record in files. */
export class CMediaRecord extends record({ type: byte, fileName: string }, 'flags') {}

export class CNvApplicationProps extends record({ ph: nested(CPlaceholder), media: nested(CMediaRecord) }, 'flags') {}

/**
 * The drawings to which the ends of a connector are attached. Each end has the drawing's id in the object registry and
 * the index of the connection site. Also contains the locks of drawings of all kinds.
 */
export class CConnectionProps extends record(
  {
    /** Bit mask of locks, see `DrawingLock`. */
    locks: int32,
    stCxnId: string,
    stCxnIdx: int32,
    endCxnId: string,
    endCxnIdx: int32,
  },
  'flags',
) {}

/** Properties of a drawing apart from its layout and appearance, such as its name, links and placeholder. */
export class CNonVisualProps extends record(
  { cNvPr: part(CNvCommonProps), nvPr: part(CNvApplicationProps), cNvCxnSpPr: part(CConnectionProps) },
  'flags',
) {}
