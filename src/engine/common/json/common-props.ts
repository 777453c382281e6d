import { CHyperlinkSpec } from '../drawing/format/hyperlink'
import { CNvCommonProps } from '../drawing/format/non-visual-properties'
import { jsonObject } from './json-forms'

const link = jsonObject(CHyperlinkSpec, {})

/** What a drawing is called, and where a tap on it leads. */
export const cNvPr = jsonObject(CNvCommonProps, { id: 'id', name: 'name', hlinkClick: link, hlinkHover: link })
