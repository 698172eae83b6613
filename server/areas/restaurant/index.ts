import './desks.ts'
import './menu.ts'
import './rules.ts'
