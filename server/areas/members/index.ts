import './rules.ts'
import './tags.ts'
