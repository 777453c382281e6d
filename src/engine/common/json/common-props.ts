import { CHyperlinkSpec } from '../drawing/format/hyperlink'
import { CNvCommonProps } from '../drawing/format/non-visual-properties'
import { jsonObject } from './json-forms'

const link = jsonObject(CHyperlinkSpec, {})

/** JSON format for the general properties of a drawing, such as its name and its hyperlinks. */
export const cNvPr = jsonObject(CNvCommonProps, { id: 'id', name: 'name', hlinkClick: link, hlinkHover: link })
