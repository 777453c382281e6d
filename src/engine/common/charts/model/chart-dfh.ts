/**
 * Numbers of chart classes and of changes to their fields, from 9000 to 9599 (see `ZylDFH`). The fields of a record are
 * numbered from the start of its block, in the order of its table. New fields must therefore be added at the end of the
 * table.
 */
export const ChartDFH = {
  // Classes
  Drawing: 9000,
  Model: 9001,
  PlotArea: 9002,
  ExtendedPlotArea: 9003,
  Title: 9004,
  Legend: 9005,
  DataLabels: 9006,
  DataLabel: 9007,
  ExtendedDataLabels: 9008,
  Trendline: 9009,
  ErrorBars: 9010,

  BarChart: 9020,
  LineChart: 9021,
  AreaChart: 9022,
  PieChart: 9023,
  DoughnutChart: 9024,
  OfPieChart: 9025,
  ScatterChart: 9026,
  BubbleChart: 9027,
  StockChart: 9028,
  RadarChart: 9029,
  SurfaceChart: 9030,

  BarSeries: 9040,
  LineSeries: 9041,
  AreaSeries: 9042,
  PieSeries: 9043,
  ScatterSeries: 9044,
  BubbleSeries: 9045,
  RadarSeries: 9046,
  SurfaceSeries: 9047,
  ExtendedSeries: 9048,

  CategoryAxis: 9060,
  ValueAxis: 9061,
  DateAxis: 9062,
  SeriesAxis: 9063,
  ExtendedAxis: 9064,

  // Blocks of fields
  DrawingFields: 9080,
  ModelFields: 9120,
  PlotAreaFields: 9140,
  ExtendedPlotAreaFields: 9160,
  TitleFields: 9170,
  LegendFields: 9180,
  DataLabelsFields: 9190,
  DataLabelFields: 9220,
  ExtendedDataLabelsFields: 9250,
  TrendlineFields: 9270,
  ErrorBarsFields: 9290,
  PlotFields: 9310,
  SeriesFields: 9360,
  ExtendedSeriesFields: 9400,
  AxisFields: 9420,
  ExtendedAxisFields: 9470,
} as const
