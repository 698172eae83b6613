import './desks.ts'
import './salon.ts'
import './till.ts'
