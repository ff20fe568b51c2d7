@rem What the scripts in package.json mean by "exec", for Windows, whose shell has no such word.
@%*
