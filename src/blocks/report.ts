// What a page with figures over a span of days is made of.
export { default as DaySpan } from './report/DaySpan.vue'
export { default as FigureCards } from './report/FigureCards.vue'
export { default as LineChart } from './report/LineChart.vue'
export { default as RankingTable } from './report/RankingTable.vue'
export { default as ReportPage } from './report/ReportPage.vue'
export { daysBack } from './report/days.ts'
export { useReport } from './report/report.ts'
