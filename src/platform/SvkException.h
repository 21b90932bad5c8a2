#pragma once

#include <QString>

#include <stdexcept>

// A failure whose text is written for the user. Each subject derives its own class from it:
//   class EBinaryFile : public ESvkException { using ESvkException::ESvkException; };
class ESvkException : public std::runtime_error
{
public:
    explicit ESvkException(const QString& Message) : std::runtime_error(Message.toStdString()) {}

    QString Message() const { return QString::fromUtf8(what()); }
};
