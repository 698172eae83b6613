import './desks.ts'
