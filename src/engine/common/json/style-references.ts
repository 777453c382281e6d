import { FontCollection } from '../base/constants/drawing-codes'
import { enumeration } from '../base/records/records'
import { CFontRef, CStyleRef } from '../drawing/format/shape-styles'
import { color } from './colors'
import { jsonObject } from './json-forms'

/** JSON format of a reference to a theme style, with the colour in which it is shown. */
export const styleRef = jsonObject(CStyleRef, { idx: 'idx', color })
export const fontRef = jsonObject(CFontRef, { idx: enumeration(FontCollection), color })
