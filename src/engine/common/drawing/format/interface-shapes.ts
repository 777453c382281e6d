/** Fill and outline of a drawing as the screens read and give them. What is not set stays as it is. */
import { c_oZylFill } from '../../base/constants/drawing-codes'
import type { zyl_CColor } from './interface-colors'
import type { zyl_CStroke } from './stroke-conversion'

export class zyl_CFillSolid {
  color: zyl_CColor | undefined

  get_color(): zyl_CColor | undefined {
    return this.color
  }
  put_color(color: zyl_CColor): void {
    this.color = color
  }
}

export class zyl_CShapeFill {
  type: c_oZylFill = c_oZylFill.FILL_TYPE_NONE
  /** Of a solid fill; others have none yet. */
  fill: zyl_CFillSolid | undefined

  get_type(): c_oZylFill {
    return this.type
  }
  put_type(type: c_oZylFill): void {
    this.type = type
  }
  get_fill(): zyl_CFillSolid | undefined {
    return this.fill
  }
  put_fill(fill: zyl_CFillSolid): void {
    this.fill = fill
  }
}

export class zyl_CShapeProperty {
  fill: zyl_CShapeFill | undefined
  stroke: zyl_CStroke | undefined

  get_fill(): zyl_CShapeFill | undefined {
    return this.fill
  }
  put_fill(fill: zyl_CShapeFill): void {
    this.fill = fill
  }
  get_stroke(): zyl_CStroke | undefined {
    return this.stroke
  }
  put_stroke(stroke: zyl_CStroke): void {
    this.stroke = stroke
  }
}

export class zyl_CImgProperty {
  ShapeProperties: zyl_CShapeProperty | undefined

  get_ShapeProperties(): zyl_CShapeProperty | undefined {
    return this.ShapeProperties
  }
  put_ShapeProperties(properties: zyl_CShapeProperty): void {
    this.ShapeProperties = properties
  }
}
