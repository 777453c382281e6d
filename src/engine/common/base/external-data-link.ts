import { nested, record, string } from './records/records'

/** By which the app finds a workbook again. */
export class ReferenceData extends record({ fileKey: string, instanceId: string }, 'flags') {}

/** The workbook that a chart takes its data from. */
export class ChartExternalDataLink extends record({ path: string, referenceData: nested(ReferenceData) }) {}
