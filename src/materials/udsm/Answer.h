#pragma once

// sorvik-udsm answers questions about a library of soil models. Its first answer is not empty if the file is
// one. Then it reads lines "FUNCTION VALUE MODEL FIELD": the function gets a place of 256 bytes that begins
// with the value, after those numbers that aren't 0. The answer is that place in hexadecimal digits, or empty
// if the library has no such function. The library may write to the same output, so answers have a mark.
constexpr char AnswerMark[] = ":sorvik-udsm:";
