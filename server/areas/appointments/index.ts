import './salon.ts'
import './till.ts'
