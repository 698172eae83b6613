import './rules.ts'
import './titles.ts'
