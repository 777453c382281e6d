/*
 * Connects the properties of form controls with numbered history fields, and tells the control
 * which field changed through `onFieldChanged`.
 */
import { numberedFields } from '../../../common/base/records/numbered-fields'
import type { GraphicObjectBase } from '../../../common/drawing/objects/graphic-object-base'
import { ControlDFH } from './control-dfh'
import { FormControlProps } from './control-props'
import type { CFormControlShape } from './control-shape'

/**
 * Looks for the property because the class is imported only as a type, so `instanceof` has nothing
 * to test against here.
 */
export const isFormControl = (drawing: GraphicObjectBase): drawing is CFormControlShape => 'formProps' in drawing

/** Setters that record changes of the properties that only form controls have: `controlFields.val.set(control, 5)`. */
export const controlFields = numberedFields(
  FormControlProps,
  {
    get: (control: CFormControlShape) => control.formProps,
    put: (control, props) => (control.formProps = props),
    isTarget: object => 'formProps' in object,
  },
  ControlDFH.FirstField,
  (control, field) => control.onFieldChanged(field),
)
