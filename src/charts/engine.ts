// The parts of the chart engine that the app's charts need, built into a file of its own.
import { LineChart, PieChart, RadarChart } from 'echarts/charts'
import { GridComponent, MarkLineComponent, MarkPointComponent, TitleComponent } from 'echarts/components'
import { use } from 'echarts/core'
import { CanvasRenderer } from 'echarts/renderers'

use([LineChart, PieChart, RadarChart, GridComponent, MarkLineComponent, MarkPointComponent, TitleComponent, CanvasRenderer])

export { init } from 'echarts/core'
