import { FontCollection } from '../base/constants/drawing-codes'
import { enumeration } from '../base/records/records'
import { CFontRef, CStyleRef } from '../drawing/format/shape-styles'
import { color } from './colors'
import { jsonObject } from './json-forms'

/** A style of the theme, with the colour that it is shown in. */
export const styleRef = jsonObject(CStyleRef, { idx: 'idx', color })
export const fontRef = jsonObject(CFontRef, { idx: enumeration(FontCollection), color })
