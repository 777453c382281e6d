import { numberedFields } from '../../../common/base/records/numbered-fields'
import type { GraphicObjectBase } from '../../../common/drawing/objects/graphic-object-base'
import { ControlDFH } from './control-dfh'
import { FormControlProps } from './control-props'
import type { CFormControlShape } from './control-shape'

export const isFormControl = (drawing: GraphicObjectBase): drawing is CFormControlShape => 'formProps' in drawing

/** The recorded setters of what a control holds beside that of every shape: `controlFields.val.set(control, 5)`. */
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
