/*
 * Checks that the display form of equation settings fills in the choices a document leaves open
 * but keeps an unset length undefined, and that leaving out the settings gives no values at all.
 */
import { expect, test } from 'vitest'
import { LimitLocation, MathJustification, OperatorBreak } from './math-kinds'
import { CMathSettings } from './math-settings'
import { CMathSettingsInfo } from './math-settings-info'

test('equation settings for display have a value for each choice, and none without a record', () => {
  const settings = new CMathSettings({ operatorBreak: OperatorBreak.After, wrapRight: true, leftMargin: 5 })
  expect(new CMathSettingsInfo(settings)).toMatchObject({
    operatorBreak: OperatorBreak.After,
    justification: MathJustification.CentredGroup,
    integralLimits: LimitLocation.UnderOver,
    naryLimits: LimitLocation.UnderOver,
    leftMargin: 5,
    rightMargin: undefined,
    wrapRight: true,
  })
  // The constructor returns before it assigns anything, so the filter leaves an empty list.
  expect(Object.values(new CMathSettingsInfo()).filter(value => value !== undefined)).toEqual([])
})
