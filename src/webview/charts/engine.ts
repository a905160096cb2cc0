// The parts of the chart engine that the app's charts need, built into a file of its own.
import { LineChart, PieChart, RadarChart } from 'echarts/charts'
import { AxisPointerComponent, GridComponent, MarkLineComponent, MarkPointComponent, RadarComponent, TitleComponent } from 'echarts/components'
import { use } from 'echarts/core'
import { CanvasRenderer } from 'echarts/renderers'

use([
  LineChart, PieChart, RadarChart, AxisPointerComponent, GridComponent, MarkLineComponent, MarkPointComponent, RadarComponent,
  TitleComponent, CanvasRenderer,
])

export { init } from 'echarts/core'
