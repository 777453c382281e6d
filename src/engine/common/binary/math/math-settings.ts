/*
 * Maps the equation settings of a document to numbered child records, with lengths converted by
 * `twips`.
 */
import { childRecords } from '../../base/records/forms'
import { CMathSettings } from '../../../word/math/math-settings'
import { twips } from '../word/stored-lengths'

const MathSettingsRecord = {
  operatorBreak: 0,
  subtractionBreak: 1,
  justification: 2,
  isDisplayDefault: 3,
  spaceBetween: 4,
  integralLimits: 5,
  spaceInside: 6,
  leftMargin: 7,
  font: 8,
  naryLimits: 9,
  spaceAfter: 10,
  spaceBefore: 11,
  rightMargin: 12,
  smallFractions: 13,
  wrapIndent: 14,
  wrapRight: 15,
} as const

/**
 * Only settings that are lengths are taken out here. Below, their pairs of number and format come
 * after the spread and so replace the bare numbers; the other nine settings keep theirs. Putting
 * the spread last would undo the conversion.
 */
const { spaceBetween, spaceInside, leftMargin, spaceAfter, spaceBefore, rightMargin, wrapIndent } = MathSettingsRecord

/** File format of the equation settings of a document. */
export const storedMathSettings = childRecords(CMathSettings, {
  ...MathSettingsRecord,
  spaceBetween: [spaceBetween, twips],
  spaceInside: [spaceInside, twips],
  leftMargin: [leftMargin, twips],
  spaceAfter: [spaceAfter, twips],
  spaceBefore: [spaceBefore, twips],
  rightMargin: [rightMargin, twips],
  wrapIndent: [wrapIndent, twips],
})
